import { AssetsManager } from '@/assets/AssetsManager'
import { AssetTypes } from '@/core/constants/files/AssetTypes'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import { createMeta } from '@/library/records/createMeta'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import { dispatchToTypeStore } from '@/reader/publication/facade/forwardToTypeStore'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'

export interface AutoUpdateResult {
  /** Returns whether the files of the book were updated. */
  isUpdated: () => boolean
  /** Returns whether the text of the book was already downloaded before. */
  isContentDownloaded: () => boolean
}

type Store = ActionStore<PublicationState>

const logger = getLogger('PublicationStore')

/**
 * Loads the metadata, and stores it if the publication is open. The type is looked up in the catalogue, because another
 * publication can be open: the user can leave a book while its files are being updated.
 */
async function loadMeta(store: Store, publicationId: string): Promise<PublicationMeta | null> {
  const type = store.getters['LibraryStore/getPublicationById'](publicationId)?.type ?? ''
  const isOpen = store.getters['OpenParameterStore/getPublicationId'] === publicationId
  // `BookStore/readMeta` would replace the metadata of the open book.
  if (type === PublicationTypes.BOOK && !isOpen) {
    return createMeta(await AssetsManager.readBookMetaFile(publicationId))
  }
  const storeName = store.getters['PublicationStore/getStoreNameByPublicationType'](type)
  return storeName ? dispatchToTypeStore(store, storeName, 'readMeta', publicationId) : null
}

/** Actions that update the metadata and the downloaded files of a publication. */
export const updateActions = {
  async initBookAssets(
    _store: Store,
    { bookId, forced = false }: { bookId: string; forced?: boolean },
  ): Promise<void> {
    await AssetsManager.initBookAssets(bookId, forced)
  },

  /** Loads the metadata, unless that of this publication has already been read from its files. */
  async fillMeta(store: Store, { publicationId }: { publicationId: string }): Promise<void> {
    await store.state.begunReading?.meta.catch(() => undefined)
    const meta = store.getters['PublicationStore/getMeta'](publicationId)
    const isFromFiles = meta?.id === publicationId && !('isServer' in meta && meta.isServer)
    if (!isFromFiles) await store.dispatch('PublicationStore/readMeta', publicationId)
  },

  /**
   * Loads the metadata again. If its version differs from the catalogue, also updates the catalogue. With
   * `needAutoUpdate`, the catalogue is left to the caller, who updates it after the files of the book.
   */
  async actualizeBookMeta(
    store: Store,
    { publicationId, needAutoUpdate }: { publicationId: string; needAutoUpdate: boolean },
  ): Promise<void> {
    const meta = await loadMeta(store, publicationId)
    const record = store.getters['LibraryStore/getPublicationById'](publicationId)
    const version = meta && 'version' in meta ? meta.version : undefined
    if (!needAutoUpdate && record?.version !== version) {
      await store.dispatch('PublicationStore/updatePublicationRelatedStores', publicationId)
    }
  },

  /**
   * Returns whether a publication is completely downloaded, and the server has a newer version. `autoUpdateBook` does
   * not update such a publication.
   */
  async needUpdate(_store: Store, publicationId: string): Promise<boolean> {
    const view = await AssetsManager.getPublicationTrackingItemView(publicationId)
    return view.outdatedData > 0 && view.isContentDownloaded && view.isAudioDownloaded
  },

  /**
   * Updates the text of a downloaded book automatically. If its audio is downloaded too, it would also have to be
   * updated, and these files are large. The book is then not updated here: the user can do that with the download
   * button.
   */
  async autoUpdateBook(store: Store, publicationId: string): Promise<AutoUpdateResult> {
    const view = await AssetsManager.getPublicationTrackingItemView(publicationId)
    const needAutoUpdate = view.outdatedData > 0 && view.isContentDownloaded && !view.isAudioDownloaded
    try {
      await store.dispatch('PublicationStore/actualizeBookMeta', { publicationId, needAutoUpdate })
    } catch (error) {
      logger.error(`Error while actualizing book meta: ${error}`)
    }
    if (needAutoUpdate) {
      const excludedTypes = [AssetTypes.AUDIO]
      await AssetsManager.updatePublication(publicationId, excludedTypes)
      await store.dispatch('PublicationStore/updatePublicationRelatedStores', publicationId)
    }
    return { isUpdated: () => needAutoUpdate, isContentDownloaded: () => view.isContentDownloaded }
  },

  /** Updates the publication's record in the catalogue. */
  async updatePublicationRelatedStores(store: Store, publicationId: string): Promise<void> {
    const meta = await loadMeta(store, publicationId)
    if (!meta) return
    await store.dispatch('LibraryStore/actualizeBook', { publicationId, meta })
    await store.dispatch('LibraryStore/updatePublicationSource', { bookId: publicationId })
  },
}
