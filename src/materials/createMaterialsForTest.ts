import { vi } from 'vitest'
import { type Ref, ref } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { findOfflineHandler } from '@/data/agent/OfflineControllerTable'
import {
  createDocumentContextForTest,
  type TestDocumentContext,
} from '@/data/controllers/createDocumentContextForTest'
import { RequestService } from '@/data/RequestService'
import { AnnotationsStore } from '@/materials/AnnotationsStore'
import { BookmarkStore } from '@/materials/BookmarkStore'
import { CategoriesStore } from '@/materials/CategoriesStore'
import { MaterialsStore } from '@/materials/MaterialsStore'
import { NoteHashtagsStore } from '@/materials/NoteHashtagsStore'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'

export interface TestMaterials {
  store: RootStore
  bookId: string
  /** The id of the open book. At first, this is `bookId`. */
  openBookId: Ref<string>
  documentContext: TestDocumentContext
  /**
   * Answers the requests of the stores from the databases on the device. A test can replace it to simulate failures.
   */
  respond: (method: string, controller: string, action: string, data: unknown) => Promise<unknown>
  /** Publishes the book again. The first block is in paragraph 1, the second one in paragraph 2, and so on. */
  publishBook: (blockIds: string[]) => void
  /** Loads the materials, as when the book is opened or when documents from another device arrive. */
  load: () => Promise<void>
}

let bookCount = 0

/** Creates the stores of an open book, and empty databases from which they load its materials. */
export function createMaterialsForTest(appMode: AppMode = AppModes.READER): TestMaterials {
  // Each test needs its own book, because `savedMaterials` remembers the unsaved changes of a book after the end of a
  // test.
  const bookId = `book-${bookCount++}`
  const openBookId = ref(bookId)
  const documentContext = createDocumentContextForTest()
  let paragraphs: Record<string, ContentIndexEntry> = {}
  const materials: TestMaterials = {
    bookId,
    openBookId,
    documentContext,
    async respond(method, controller, action, data) {
      const result = await findOfflineHandler(method, controller, action)?.(data, documentContext)
      return { ok: true, status: 200, statusText: 'OK', data: result }
    },
    publishBook(blockIds) {
      const entries = blockIds.map((blockId, index) => ({ id: `para_${index + 1}`, blockId }))
      paragraphs = Object.fromEntries(entries.map((entry) => [entry.id, entry as ContentIndexEntry]))
    },
    load: () =>
      materials.store.dispatch('MaterialsStore/initMaterials', {
        appMode,
        paraNum: Object.keys(paragraphs).length,
        reqParams: materials.store.getters['MaterialsStore/getReqParams'],
      }),
    store: createStoreForTest({
      AnnotationsStore,
      BookmarkStore,
      CategoriesStore,
      MaterialsStore,
      NoteHashtagsStore,
      BookStore: {
        getters: {
          getParagraphsSummary: () => () => paragraphs,
          getBlockIdByParaId: () => (id) => paragraphs[id]?.blockId ?? null,
          getParaMetaByLocator: () => () => ({ paraNum: '7' }),
        },
      },
      ContextStore: { getters: { appModeGetter: () => appMode, isPollyEnabled: () => false } },
      ManagePopupStore: {
        ...ManagePopupStore,
        actions: { ...ManagePopupStore.actions, openSystemExceptionToaster: async () => undefined },
      },
      MediaDetectorStore: {
        getters: { mediaSize: () => ({ narrow: false, normal: false, wide: true }) as never },
      },
      OpenParameterStore: { getters: { getPublicationId: () => openBookId.value } },
      ReadingSettingsStore: { getters: { getThemeName: () => 'default-theme-template' } },
    }),
  }
  materials.publishBook(['a', 'b', 'c'])
  vi.spyOn(RequestService, 'request').mockImplementation(
    (method, controller, action, data) =>
      materials.respond(method, controller, action, data) as ReturnType<typeof RequestService.request<never>>,
  )
  return materials
}
