import { AssetsManager } from '@/assets/AssetsManager'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, ReadStore } from '@/core/store'

const logger = getLogger('BookDownload')

/** Returns the asset types that are needed to read the book, but are not on the device. */
async function listMissingTextTypes(bookId: string, hasAudio: boolean): Promise<AssetType[]> {
  const types = await AssetsManager.getAssetNameContentList(hasAudio)
  const isDownloaded = await Promise.all(types.map((type) => AssetsManager.isAssetDownloaded(bookId, type)))
  return types.filter((_type, index) => !isDownloaded[index])
}

async function downloadText(bookId: string, types: AssetType[], store: AppStore): Promise<void> {
  try {
    await Promise.all(types.map((type) => AssetsManager.downloadAsset(bookId, type)))
  } catch (error) {
    if (isDeviceFull(error)) {
      // The user did not request this download, so no message is shown. `removeAssets` also takes the download out of
      // the queue, so that it is not repeated at every start.
      await AssetsManager.removeAssets(bookId, types)
    } else if (Object(error).type === ErrorTypes.INVALID_ASSET_VERSION_FILE) {
      logger.fatal(error)
      void AssetsManager.cancelDownload(bookId)
      const text = 'Oops, something went wrong with downloading content'
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    } else throw error
  }
}

/** Returns the ids of the books with the visibility status "Default", whose text is downloaded automatically. */
const getDefaultPublicationIds = ({ getters }: ReadStore): string[] =>
  getters['ContextStore/getLibraryLanguages'].flatMap((language) =>
    getters['LibraryStore/getDefaultPublicationsByLanguage'](language).map(({ id }) => id),
  )

/**
 * Downloads the text of a book automatically, unless the user sees only a preview. Its audio is only downloaded when
 * the user requests it.
 */
async function autoDownloadBook(bookId: string, store: AppStore): Promise<void> {
  if (store.getters['ContextStore/isViewMode']) return
  const view = await AssetsManager.getPublicationTrackingItemView(bookId)
  const record = store.getters['LibraryStore/getPublicationById'](bookId)
  if (view.outdatedData || view.isContentDownloaded) {
    // The text is on the device already. If it is old, `PublicationStore/autoUpdateBook` updates it.
    const isRecordCurrent =
      record?.isContentDownloaded === view.isContentDownloaded &&
      record.isAudioDownloaded === view.isAudioDownloaded
    if (record && !isRecordCurrent) await store.dispatch('LibraryStore/updatePublicationSource', { bookId })
    return
  }
  // A browser that cannot store files would download the text again at every start.
  if (!(await AssetsManager.isAvailable(AssetSources.FS))) return
  await downloadText(bookId, await listMissingTextTypes(bookId, view.hasAudio), store)
  await store.dispatch('LibraryStore/updatePublicationSource', { bookId })
}

async function updateCatalogueRecord(store: AppStore, bookId: string): Promise<void> {
  const managePublicationsState = ManagePublicationsStates.LIBRARY
  await store.dispatch('LibraryStore/initState', { managePublicationsState })
  if (!store.getters['LibraryStore/getPublicationById'](bookId)) return
  await store.dispatch('LibraryStore/updatePublicationSource', { bookId })
}

export const BookDownload = {
  autoDownloadBook,

  /**
   * Continues the downloads in the queue, and updates the catalogue after each of them. Usually the download button
   * does this, but the page may not show one. Never rejects.
   */
  resumeDownloads: (store: AppStore): Promise<void> =>
    AssetsManager.resumeDownloadIfNeeded((bookId) => {
      updateCatalogueRecord(store, bookId).catch((error) =>
        logger.warn(`The catalogue was not updated after the download of ${bookId}: ${error}`),
      )
    }),

  getDefaultPublicationIds,

  /** Downloads the text of the books with the visibility status "Default". Never rejects. */
  async downloadDefaultPublications(store: AppStore): Promise<void> {
    if (!store.getters['ContextStore/isReaderApp'] || !store.getters['ContextStore/isOnline']) return
    try {
      await Promise.all(getDefaultPublicationIds(store).map((id) => autoDownloadBook(id, store)))
    } catch (error) {
      logger.error(error)
    }
  },
}
