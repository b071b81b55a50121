import { AssetsManager } from '@/assets/AssetsManager'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/store'

const logger = getLogger('BookDownload')

async function findMissingText(bookId: string, hasAudio: boolean): Promise<AssetType[]> {
  const types = await AssetsManager.getAssetNameContentList(hasAudio)
  const isThere = await Promise.all(types.map((type) => AssetsManager.isAssetDownloaded(bookId, type)))
  return types.filter((_type, place) => !isThere[place])
}

async function downloadText(bookId: string, types: AssetType[], store: AppStore): Promise<void> {
  try {
    await Promise.all(types.map((type) => AssetsManager.downloadAsset(bookId, type)))
  } catch (error) {
    if (isDeviceFull(error)) {
      // Nobody has asked for it: it goes as it came, and does not come back with each start.
      await AssetsManager.removeAssets(bookId, types)
    } else if (Object(error).type === ErrorTypes.INVALID_ASSET_VERSION_FILE) {
      logger.fatal(error)
      void AssetsManager.cancelDownload(bookId)
      const text = 'Oops, something went wrong with downloading content'
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    } else throw error
  }
}

const getDefaultPublicationIds = ({ getters }: ReadStore): string[] =>
  getters['ContextStore/getLibraryLanguages'].flatMap((language) =>
    getters['LibraryStore/getDefaultPublicationsByLanguage'](language).map(({ id }) => id),
  )

/** Fetches the text of books without being asked; never their sound. */
async function autoDownloadBook(bookId: string, store: AppStore): Promise<void> {
  if (store.getters['ContextStore/isViewMode']) return
  const view = await AssetsManager.getPublicationTrackingItemView(bookId)
  const record = store.getters['LibraryStore/getPublicationById'](bookId)
  if (view.outdatedData || view.isContentDownloaded) {
    const isKnown =
      record?.isContentDownloaded === view.isContentDownloaded &&
      record.isAudioDownloaded === view.isAudioDownloaded
    if (record && !isKnown) await store.dispatch('LibraryStore/updatePublicationSource', { bookId })
    return
  }
  // What a browser refuses to keep would be fetched again with each start.
  if (!(await AssetsManager.isAvailable(AssetSources.FS))) return
  await downloadText(bookId, await findMissingText(bookId, view.hasAudio), store)
  await store.dispatch('LibraryStore/updatePublicationSource', { bookId })
}

async function markInCatalogue(store: AppStore, bookId: string): Promise<void> {
  const managePublicationsState = ManagePublicationsStates.LIBRARY
  await store.dispatch('LibraryStore/initState', { managePublicationsState })
  if (!store.getters['LibraryStore/getPublicationById'](bookId)) return
  await store.dispatch('LibraryStore/updatePublicationSource', { bookId })
}

export const BookDownload = {
  autoDownloadBook,

  /** Never fails. No header is open that would tell the catalogue what has come. */
  resumeDownloads: (store: AppStore): Promise<void> =>
    AssetsManager.resumeDownloadIfNeeded((bookId) => {
      markInCatalogue(store, bookId).catch((error) =>
        logger.warn(`The catalogue does not know where ${bookId} lies: ${error}`),
      )
    }),

  getDefaultPublicationIds,

  async downloadDefaultPublications(store: AppStore): Promise<void> {
    if (!store.getters['ContextStore/isReaderApp'] || !store.getters['ContextStore/isOnline']) return
    try {
      await Promise.all(getDefaultPublicationIds(store).map((id) => autoDownloadBook(id, store)))
    } catch (error) {
      logger.error(error)
    }
  },
}
