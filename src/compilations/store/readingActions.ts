import { AssetsManager } from '@/assets/AssetsManager'
import { type RawAlignmentEntry, parseAlignment } from '@/compilations/items/itemAlignment'
import { parseItems } from '@/compilations/items/parseItems'
import { type CompilationsState, createMeta } from '@/compilations/store/CompilationsState'
import { isCompilationOpen } from '@/compilations/store/isCompilationOpen'
import { AssetFileNames } from '@/core/constants/files/AssetFileNames'
import type { ActionStore } from '@/core/readerStore'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import type { BookSeo } from '@/library/records/BookSeo'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { ContentRequest } from '@/reader/publication/ContentRequest'

type Store = ActionStore<CompilationsState>

interface PublicationPayload {
  publicationId: string
}

async function readJson<T>(publicationId: string, name: string): Promise<T> {
  return JSON.parse(await AssetsManager.readFile(publicationId, name)) as T
}

/** The actions with which the reader opens a compilation, including those that every type store must have. */
export const readingActions = {
  async destroyPublicationState(store: Store, keptFields: string[]): Promise<void> {
    store.commit('CompilationsStore/reinitCompilationItem', keptFields)
  },

  /** Loads and returns the metadata. Changes the store only if the reader shows this compilation. */
  async readMeta(store: Store, publicationId: string): Promise<CompilationMeta | null> {
    // The metadata of the open compilation stays while it is loaded again. Otherwise its header and audio would
    // disappear.
    const isNew = store.state.meta?.id !== publicationId
    if (isNew && isCompilationOpen(store, publicationId)) store.commit('CompilationsStore/cleanMetaState')
    const file = (await AssetsManager.readBookMetaFile(publicationId)) as unknown as CompilationDocument
    if (!isCompilationOpen(store, publicationId)) return createMeta(file)
    store.commit('CompilationsStore/setMetaById', { meta: file, compilationId: publicationId })
    return store.state.meta
  },
  /** Returns null, because the server has such records only for books. */
  fetchBookSeo: async (_store: Store, _publicationId: string): Promise<BookSeo | null> => null,

  /** Loads all items. `initCompilation` and `loadSelections` are its last steps. */
  async initPublicationContent(store: Store, { publicationId }: PublicationPayload): Promise<void> {
    store.commit('CompilationsStore/cleanContentState')
    await AssetsManager.initBookAssets(publicationId)
    await store.dispatch('CompilationsStore/initCompilation', publicationId)
  },
  initCompilation: (store: Store, publicationId: string): Promise<void> =>
    store.dispatch('CompilationsStore/loadSelections', publicationId),
  async loadSelections(store: Store, publicationId: string): Promise<void> {
    const documents = await readJson<CompilationItemDocument[]>(publicationId, AssetFileNames.contentFileName)
    if (!isCompilationOpen(store, publicationId)) return
    store.commit('CompilationsStore/setContent', { selections: parseItems(documents) })
  },
  /** Does nothing, because `loadSelections` loads the whole text. */
  async getContentByContentRequest(_store: Store, _request: ContentRequest): Promise<void> {},
  /** Does nothing, because the whole text of a compilation stays in the store. */
  async compactStore(
    _store: Store,
    _bounds: { contentStatIndex: number; contentEndIndex: number },
  ): Promise<void> {},

  /** Loads all word times, and then the URLs of the audio files. */
  async initPublicationAudio(store: Store, { publicationId }: PublicationPayload): Promise<void> {
    store.commit('CompilationsStore/cleanAudioState')
    await AssetsManager.initBookAssets(publicationId)
    await store.dispatch('CompilationsStore/initAlignmentIndex', publicationId)
    await store.dispatch('CompilationsStore/initAudioLinks', publicationId)
  },
  async initAlignmentIndex(store: Store, publicationId: string): Promise<void> {
    const entries = await readJson<RawAlignmentEntry[]>(publicationId, AssetFileNames.alignmentFileName)
    if (!isCompilationOpen(store, publicationId)) return
    store.commit(
      'CompilationsStore/setAlignmentIndex',
      entries.map(({ paraId, alignment }) => ({ paraId, alignment: parseAlignment(alignment) })),
    )
  },
  async initAudioLinks(store: Store, publicationId: string): Promise<void> {
    const links = await Promise.all(
      Object.keys(store.state.alignmentIndexMap).map(async (paraId) => [
        paraId,
        await AssetsManager.getAudioSourcePath(publicationId, paraId),
      ]),
    )
    if (isCompilationOpen(store, publicationId)) {
      store.commit('CompilationsStore/setAudioLinks', Object.fromEntries(links))
    }
  },
  /** Assigns the audio file of the paragraph `source` to the paragraph `target`. Not used at present. */
  async setAudioLink(
    store: Store,
    { compilationId, source, target }: { compilationId: string; source: string; target: string },
  ): Promise<void> {
    await AssetsManager.replaceAssetInfo(compilationId, source, target)
    await store.dispatch('CompilationsStore/initAudioLinks', compilationId)
  },
  /** Does nothing, because `initAlignmentIndex` loads all word times. */
  async getBookAlignmentByContentRequest(_store: Store, _request: ContentRequest): Promise<void> {},
  async getAudioSourceLink(
    store: Store,
    { publicationId, paraId }: PublicationPayload & { paraId: string },
  ): Promise<string> {
    const { getters } = store
    // iOS 15.4 and Safari 15.4 cannot play blob URLs.
    if (getters['ContextStore/isIos15_4'] || getters['ContextStore/isSafariVersion15_4']) {
      return AssetsManager.getAudioSourcePath(publicationId, paraId)
    }
    return URL.createObjectURL(await AssetsManager.readAudioFile(publicationId, paraId))
  },
}
