import { vi } from 'vitest'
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
  documentContext: TestDocumentContext
  /** What the device answers; a test may let it fail. */
  respond: (method: string, controller: string, action: string, data: unknown) => Promise<unknown>
  /** Publishes the book anew: each block stands in the paragraph of its place, from 1. */
  publishBook: (blockIds: string[]) => void
  load: () => Promise<void>
  /** Of the popup that is open. */
  popupContext: object | null
}

let bookCount = 0

/** The stores of an open book over the documents of a device. */
export function createMaterialsForTest(appMode: AppMode = AppModes.READER): TestMaterials {
  // Sets that are saved know their books by name.
  const bookId = `book-${bookCount++}`
  const documentContext = createDocumentContextForTest()
  let paragraphs: Record<string, ContentIndexEntry> = {}
  const materials: TestMaterials = {
    bookId,
    documentContext,
    popupContext: null,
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
        getters: { getPopupContext: () => () => materials.popupContext },
        actions: { openSystemExceptionToaster: async () => undefined },
      },
      OpenParameterStore: { getters: { getPublicationId: () => bookId } },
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
