import { vi } from 'vitest'
import { ref } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { CompilationsStore } from '@/compilations/CompilationsStore'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/readerStore'
import { agentService } from '@/data/agent/agentService'
import { findOfflineHandler } from '@/data/agent/OfflineControllerTable'
import { Compilations } from '@/data/controllers/Compilations'
import {
  createDocumentContextForTest,
  type TestDocumentContext,
} from '@/data/controllers/createDocumentContextForTest'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'

type Item = Partial<CompilationItemDocument>

export interface TestCompilation {
  store: RootStore
  id: string
  context: TestDocumentContext
  /** The names of all requests that have changed documents. */
  writeActions: string[]
  /** Lets the next request for this action fail. */
  refuseOnce: (action: string) => void
  /** Opens another compilation in the reader. */
  open: (compilationId: string) => Promise<void>
  /** Loads the saved document of the compilation with this `id`. */
  loadStored: () => Promise<CompilationDocument>
}

/**
 * Creates an excerpt of two narrated words from paragraph 7 of a book. The offsets in `alignment` are counted from the
 * start of the excerpt, the times from the start of the paragraph's audio.
 */
export const createExcerpt = (text: string, fields: Item = {}): Item => ({
  type: 'Selection',
  content: `<span class="itm-wrap">${text}</span>`,
  wordsCount: 2,
  locator: '7.10.17',
  location: '7.10.17',
  language: 'en',
  audio: 'https://files.test/files/b1/sound.m4a',
  alignment: [
    [
      [1000, 1500],
      [1500, 2600],
    ],
    ['7.0.3', '7.3.7'],
  ],
  publication: { id: 'b1', slug: 'boats', name: 'Boats', author: 'Ann', locator: 'para_7', paraNum: '7' },
  ...fields,
})

export const createSection = (title: string): Item => ({ type: 'Section', title })

/** Opens a compilation with these items in a store that uses the real documents on the device. */
export async function openCompilationForTest(selections: Item[]): Promise<TestCompilation> {
  const context = createDocumentContextForTest()
  const actionsToRefuse = new Set<string>()
  const writeActions: string[] = []
  vi.spyOn(RequestService, 'request').mockImplementation(async (method, controller, action, data) => {
    if (method === 'post') writeActions.push(action)
    if (actionsToRefuse.delete(action)) return { ok: false, status: 200, statusText: 'OK', data: null }
    const result = await findOfflineHandler(method, controller, action)?.(structuredClone(data), context)
    return { ok: true, status: 200, statusText: 'OK', data: result as never }
  })
  vi.spyOn(agentService, 'syncData').mockResolvedValue({ synced: true, progressEvent: false, isOnline: true })
  vi.spyOn(agentService, 'isAllowRequest').mockResolvedValue(true)
  const { _id: id } = await Compilations.persistCompilation(
    { compilation: { title: 'Sea' }, selections },
    context,
  )
  const openId = ref('')
  const store = createStoreForTest({
    CompilationsStore,
    ContextStore: {
      getters: {
        parameters: () =>
          ({
            serverUrl: 'https://server.test/',
            branch: 'a-b',
            compilations: { sharingUrlTemplate: '##serverUrl##/##branch##-##brand##/##shareId##.json' },
          }) as never,
        brand: () => 'qor',
        getClientReaderUrl: () => 'https://reader.test/',
        isIos15_4: () => false,
        isSafariVersion15_4: () => false,
      },
    },
    LibraryStore: {
      getters: {
        getPublicationById: () => () => null,
        searchPublications: () => () => [],
        getCompilationCoversList: () => [],
      },
      actions: { reinitState: async () => null },
    },
    ManagePopupStore: { actions: { openSystemExceptionToaster: async () => undefined } },
    OpenParameterStore: { getters: { getPublicationId: () => openId.value } },
    PublicationStore: {
      actions: {
        autoUpdateBook: async () => ({ isUpdated: () => false, isContentDownloaded: () => false }),
      },
    },
    UserStore: {
      getters: { getUserId: () => 'ann', getPublicUserId: () => 'ann', isGuestUser: () => false },
    },
  })
  await AssetsManager.init({
    downloadUrl: 'https://files.test/',
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
  })
  async function open(publicationId: string): Promise<void> {
    store.commit('CompilationsStore/setIsEditMode', false)
    openId.value = publicationId
    await store.dispatch('CompilationsStore/readMeta', publicationId)
    await store.dispatch('CompilationsStore/initPublicationContent', { publicationId })
    await store.dispatch('CompilationsStore/initPublicationAudio', { publicationId })
  }
  await open(id)
  return {
    store,
    id,
    context,
    writeActions,
    open,
    refuseOnce: (action) => void actionsToRefuse.add(action),
    loadStored: () => Compilations.getCompilationById(id, context),
  }
}
