import { AssetsManager } from '@/assets/AssetsManager'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import type { OpenError } from '@/reader/opening/OpenError'
import { BookScrollEvents } from '@/reader/publication/events/BookScrollEvents'
import { hasLoadedText } from '@/reader/publication/hasLoadedText'

const logger = getLogger('PublicationErrorHandlingLogicService')

/** Deletes the publication's files on the device and tells the user to open it again. Returns whether that worked. */
async function removeDownloadAndNotify(store: AppStore, bookId: string): Promise<boolean> {
  try {
    await AssetsManager.removePublication(bookId)
    await store.dispatch('LibraryStore/updatePublicationSource', { bookId })
    await store.dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.BOOK_DOWNLOADED_INCORRECT,
      popupContext: {},
    })
    return true
  } catch (error) {
    logger.error(`Get error to handle invalid content on fs error: ${error}`)
    return false
  }
}

/** Checks the downloaded files, and deletes them all if one is damaged. Returns whether they were deleted. */
async function removeDamagedDownload(
  store: AppStore,
  publicationId: string,
  openError: OpenError,
): Promise<boolean> {
  try {
    if (!publicationId) return false
    const view = await AssetsManager.getPublicationTrackingItemView(publicationId)
    const includesWordTimes = false
    const names = [
      ...(view.isContentDownloaded ? await AssetsManager.getAssetNameContentList(includesWordTimes) : []),
      ...(view.isAudioDownloaded ? await AssetsManager.getAssetNameAudioList() : []),
    ]
    if (!names.length) return false
    const results = await AssetsManager.checkPublicationAssetsOnSources(publicationId, names, [
      AssetSources.FS,
    ])
    if (results.every(({ valid }) => valid)) return false
    logger.error(`Book asset status:${JSON.stringify(results, null, 2)} provide error:${openError.message}`)
    return await removeDownloadAndNotify(store, publicationId)
  } catch (error) {
    logger.info(`Get error check Invalid book on fs ${error}`)
    return false
  }
}

/**
 * Deletes the downloaded files. Returns false if the publication is not on the device. Otherwise the error counts as
 * handled, even if the files could not be deleted.
 */
async function removeDownloadIfPresent(store: AppStore, publicationId: string): Promise<boolean> {
  try {
    const view = await AssetsManager.getPublicationTrackingItemView(publicationId)
    if (!view.isContentDownloaded && !view.isAudioDownloaded) return false
    await removeDownloadAndNotify(store, publicationId)
    return true
  } catch (error) {
    logger.error(`Get error to handle empty downloaded content on fs error: ${error}`)
    return false
  }
}

async function showNotDownloadedPopup(store: AppStore): Promise<void> {
  if (store.getters['ContextStore/appState'] !== RouteNames.PRESENT_PUBLICATION) return
  // Only the book header is missing. The popup would load the text again, close, and open again.
  if (hasLoadedText(store)) return
  const name = PopupNames.BOOK_NOT_DOWNLOADED_POPUP
  await store.dispatch('ManagePopupStore/openPopup', { name, popupContext: {} })
}

function logOpenError({ type, message, stack }: OpenError): void {
  if (type === ErrorTypes.EMPTY_DATA) {
    logger.info(`Get empty data error on open publication ${stack}`)
  } else if (type === ErrorTypes.READ_FILE_MAP_ERROR) {
    logger.info(`Get error on read file map error: ${message}`)
  } else {
    logger.error(`Get error on open publication ${stack}`)
  }
}

/**
 * If the files on the device cause the error, deletes them, so that the publication is loaded from the server next
 * time. Otherwise shows why the publication cannot be opened.
 */
async function handleOpenError(
  store: AppStore,
  localize: (key: string) => string,
  openError: OpenError,
): Promise<void> {
  const { type, code, stack } = openError
  // Read before the files are checked. If the user then opens another publication, the files of that one must stay.
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  if (await removeDamagedDownload(store, publicationId, openError)) return
  // If the files are undamaged but contain no text, they must be wrong, too.
  if (
    type === BookScrollEvents.ERROR_EMPTY_CONTENT &&
    (await removeDownloadIfPresent(store, publicationId))
  ) {
    return
  }
  if (code === FileErrorCodes.MISSING_FILE_CODE) {
    logger.info(`Missing file on fs on open publication ${stack}`)
    await removeDownloadAndNotify(store, publicationId)
    return
  }
  // While the popup is open, it loads the publication again and again. The user already knows that this fails.
  const isPopupOpen = store.getters['ManagePopupStore/isPopupOpened'](PopupNames.BOOK_NOT_DOWNLOADED_POPUP)
  if (type === ErrorTypes.NETWORK_ERROR && !isPopupOpen) {
    await store.dispatch('ManagePopupStore/openErrorToaster', {
      text: localize('PresentPublication.error.network'),
      toasterIcon: 'ico-no-wifi',
      toasterClose: false,
    })
  }
  logOpenError(openError)
  await showNotDownloadedPopup(store)
}

/** Handles the error when a publication cannot be opened: deletes damaged downloads and shows messages. */
export const PublicationErrorHandlingLogicService = {
  async openBookErrorHandling(
    store: AppStore,
    localize: (key: string) => string,
    openError: unknown,
  ): Promise<void> {
    try {
      // `Object` makes it possible to read the fields of any value, because `undefined` can be thrown, too.
      await handleOpenError(store, localize, Object(openError) as OpenError)
    } catch (error) {
      logger.error(`Get error on handle open error: ${error}`)
    }
    await store.dispatch('ManagePopupStore/finishLoader')
  },
}
