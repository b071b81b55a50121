import { vi } from 'vitest'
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
  place: TestDocumentContext
  /** What was written, by the name of the action. */
  writes: string[]
  /** Actions that the server refuses, each once. */
  refuseOnce: (action: string) => void
  readStored: () => Promise<CompilationDocument>
}

/** Narrated words of paragraph 7 of a book; their places count from the excerpt's start, their times do not. */
export const excerpt = (text: string, fields: Item = {}): Item => ({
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

export const heading = (title: string): Item => ({ type: 'Section', title })

/** An open compilation over the documents of a device. */
export async function openCompilationForTest(selections: Item[]): Promise<TestCompilation> {
  const place = createDocumentContextForTest()
  const refused = new Set<string>()
  const writes: string[] = []
  vi.spyOn(RequestService, 'request').mockImplementation(async (method, controller, action, data) => {
    if (method === 'post') writes.push(action)
    if (refused.delete(action)) return { ok: false, status: 200, statusText: 'OK', data: null }
    const result = await findOfflineHandler(method, controller, action)?.(structuredClone(data), place)
    return { ok: true, status: 200, statusText: 'OK', data: result as never }
  })
  vi.spyOn(agentService, 'syncData').mockResolvedValue({ synced: true, progressEvent: false, isOnline: true })
  vi.spyOn(agentService, 'isAllowRequest').mockResolvedValue(true)
  const { _id: id } = await Compilations.persistCompilation(
    { compilation: { title: 'Sea' }, selections },
    place,
  )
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
    OpenParameterStore: { getters: { getPublicationId: () => id } },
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
  await store.dispatch('CompilationsStore/readMeta', id)
  await store.dispatch('CompilationsStore/initPublicationContent', { publicationId: id })
  await store.dispatch('CompilationsStore/initPublicationAudio', { publicationId: id })
  return {
    store,
    id,
    place,
    writes,
    refuseOnce: (action) => void refused.add(action),
    readStored: () => Compilations.getCompilationById(id, place),
  }
}
