import { AssetsManager } from '@/assets/AssetsManager'
import { type RawAlignmentEntry, readAlignment } from '@/compilations/items/itemAlignment'
import { readItems } from '@/compilations/items/readItems'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import type { ActionStore } from '@/core/readerStore'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import type { BookSeo } from '@/library/records/BookSeo'
import { createCompilationMeta } from '@/library/records/createCompilationMeta'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { ContentRequest } from '@/reader/publication/ContentRequest'

type Store = ActionStore<CompilationsState>

interface Opened {
  publicationId: string
}

/** What comes after the reader has gone on to something else is not stored. */
const isOpen = (store: Store, publicationId: string): boolean =>
  store.getters['OpenParameterStore/getPublicationId'] === publicationId

async function readJson<T>(publicationId: string, name: string): Promise<T> {
  return JSON.parse(await AssetsManager.readFile(publicationId, name)) as T
}

/** How the reader opens a compilation, like a book. */
export const readingActions = {
  async destroyPublicationState(store: Store, keptFields: string[]): Promise<void> {
    store.commit('CompilationsStore/reinitCompilationItem', keptFields)
  },

  async readMeta(store: Store, publicationId: string): Promise<CompilationMeta | null> {
    // Read again while the compilation is open, its header and its voice stay.
    const isNew = store.state.meta?.id !== publicationId
    if (isNew && isOpen(store, publicationId)) store.commit('CompilationsStore/cleanMetaState')
    const file = (await AssetsManager.readBookMetaFile(publicationId)) as unknown as CompilationDocument
    if (!isOpen(store, publicationId)) {
      return createCompilationMeta({ ...file, coverFileName: file.coverFileName ?? undefined })
    }
    store.commit('CompilationsStore/setMetaById', { meta: file, compilationId: publicationId })
    return store.state.meta
  },
  fetchBookSeo: async (_store: Store, _publicationId: string): Promise<BookSeo | null> => null,

  async initPublicationContent(store: Store, { publicationId }: Opened): Promise<void> {
    store.commit('CompilationsStore/cleanContentState')
    await AssetsManager.initBookAssets(publicationId)
    await store.dispatch('CompilationsStore/initCompilation', publicationId)
  },
  initCompilation: (store: Store, publicationId: string): Promise<void> =>
    store.dispatch('CompilationsStore/loadSelections', publicationId),
  async loadSelections(store: Store, publicationId: string): Promise<void> {
    const documents = await readJson<CompilationItemDocument[]>(publicationId, AssetFileNames.contentFileName)
    if (!isOpen(store, publicationId)) return
    store.commit('CompilationsStore/setContent', { selections: readItems(documents) })
  },
  /** The text comes whole with the list of paragraphs. */
  async getContentByContentRequest(_store: Store, _request: ContentRequest): Promise<void> {},
  async compactStore(
    _store: Store,
    _bounds: { contentStatIndex: number; contentEndIndex: number },
  ): Promise<void> {},

  async initPublicationAudio(store: Store, { publicationId }: Opened): Promise<void> {
    store.commit('CompilationsStore/cleanAudioState')
    await AssetsManager.initBookAssets(publicationId)
    await store.dispatch('CompilationsStore/initAlignmentIndex', publicationId)
    await store.dispatch('CompilationsStore/initAudioLinks', publicationId)
  },
  async initAlignmentIndex(store: Store, publicationId: string): Promise<void> {
    const entries = await readJson<RawAlignmentEntry[]>(publicationId, AssetFileNames.alignmentFileName)
    if (!isOpen(store, publicationId)) return
    store.commit(
      'CompilationsStore/setAlignmentIndex',
      entries.map(({ paraId, alignment }) => ({ paraId, alignment: readAlignment(alignment) })),
    )
  },
  async initAudioLinks(store: Store, publicationId: string): Promise<void> {
    const links = await Promise.all(
      Object.keys(store.state.alignmentIndexMap).map(async (paraId) => [
        paraId,
        await AssetsManager.getAudioSourcePath(publicationId, paraId),
      ]),
    )
    if (isOpen(store, publicationId)) {
      store.commit('CompilationsStore/setAudioLinks', Object.fromEntries(links))
    }
  },
  async setAudioLink(
    store: Store,
    { compilationId, source, target }: { compilationId: string; source: string; target: string },
  ): Promise<void> {
    await AssetsManager.replaceAssetInfo(compilationId, source, target)
    await store.dispatch('CompilationsStore/initAudioLinks', compilationId)
  },
  /** The word times come whole with the sound. */
  async getBookAlignmentByContentRequest(_store: Store, _request: ContentRequest): Promise<void> {},
  async getAudioSourceLink(
    store: Store,
    { publicationId, paraId }: Opened & { paraId: string },
  ): Promise<string> {
    const { getters } = store
    // These two do not play object addresses.
    if (getters['ContextStore/isIos15_4'] || getters['ContextStore/isSafariVersion15_4']) {
      return AssetsManager.getAudioSourcePath(publicationId, paraId)
    }
    return URL.createObjectURL(await AssetsManager.readAudioFile(publicationId, paraId))
  },
}
