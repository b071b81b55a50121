import { computed, type ComputedRef, onBeforeUnmount, onMounted, watch } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import {
  getControlId,
  isRemoval,
  toPercent,
  type DownloaderControlId,
} from '@/assets/downloader/downloaderControls'
import { DownloaderEvents, type DownloaderEvent } from '@/assets/downloader/DownloaderEvents'
import {
  hasUnfinishedAction,
  isUpdatingOrCanceling,
  phaseControls,
} from '@/assets/downloader/downloaderPhases'
import { formatDownloadError, isCancellation } from '@/assets/downloader/downloadErrors'
import {
  useDownloaderState,
  type DownloaderState,
  type PostAction,
} from '@/assets/downloader/useDownloaderState'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import { FontLoader } from '@/assets/fonts/FontLoader'
import { priorityContent } from '@/core/priorityContent'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { AssetType } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'
import { Utils } from '@/core/utilities/Utils'
import { localize } from '@/i18n/LocalizationService'
import { fileSystem } from '@/platform/fileSystem'

interface Downloader {
  state: Readonly<DownloaderState>
  /** The action that the button offers. */
  controlId: ComputedRef<DownloaderControlId>
  /** Runs the action that the button offers. */
  runAction: () => Promise<void>
}

const logger = getLogger('Downloader')

/** Running updates by book id. They continue when the button is unmounted. The next button for the book shows them. */
const runningUpdates = new Map<string, Promise<unknown>>()

async function listMissingAssets(bookId: string, hasAudio: boolean): Promise<AssetType[]> {
  const missing: AssetType[] = []
  for (const assetType of await AssetsManager.getAssetNameList(hasAudio)) {
    if (!(await AssetsManager.isAssetDownloaded(bookId, assetType))) missing.push(assetType)
  }
  return missing
}

/**
 * The actions of the download button: downloads, updates or deletes the files of a publication.
 *
 * `state.phase` says what the button is doing, see `downloaderPhases`. While it does nothing, the files on the device
 * determine which action it offers, see `downloaderControls`. `useDownloaderState` updates the state when these files
 * change, and this function when the user clicks the button or failed requests can be repeated.
 */
export function useDownloader(
  bookId: string,
  postAction: PostAction | '',
  onEvent: (event: DownloaderEvent) => void,
): Downloader {
  const store = useAppStore()
  const {
    state,
    loadFileStatus,
    refreshFileStatus,
    runPostAction,
    resetButton,
    setProgress,
    pauseUnlessCanceled,
    changeNotifier,
  } = useDownloaderState(bookId, postAction, onEvent)
  const listenerId = `changeNotifierId${Utils.shortUuid()}`
  let isUnmounted = false

  const controlId = computed(
    () => phaseControls[state.phase] ?? (state.fileStatus ? getControlId(state.fileStatus) : 'Download'),
  )

  async function cancelDownloadOrUpdate(): Promise<void> {
    // The update then rejects, and `runUpdate` sets the phase.
    if (state.phase === 'updating') return AssetsManager.cancelUpdate(bookId)
    if (state.phase === 'canceling') return
    state.phase = 'canceling'
    try {
      // Starts with the audio, because the publication can no longer be read after a part of its text has been deleted.
      for (const assetType of state.queue.toReversed()) {
        await AssetsManager.cancelDownloadingAsset(bookId, assetType)
      }
      state.queue = []
      await refreshFileStatus()
      await resetButton()
      state.phase = 'idle'
    } catch (error) {
      logger.error(`Get error on cancel download book id ${bookId} error ${formatDownloadError(error)}`)
      Object.assign(state, { phase: 'downloadPaused', percent: 0 })
    }
  }

  async function handleDownloadError(error: unknown): Promise<void> {
    if (isDeviceFull(error)) {
      void store.dispatch('ManagePopupStore/openErrorToaster', {
        text: localize('App.Filesystem.Size.error'),
      })
      await cancelDownloadOrUpdate()
    } else if (Object(error).type === ErrorTypes.INVALID_ASSET_VERSION_FILE) {
      logger.fatal(`The file map of book ${bookId} is incomplete: ${formatDownloadError(error)}`)
      // Also deletes the files that were downloaded. The events for this reset the button.
      void AssetsManager.cancelDownload(bookId)
      const text = 'Oops, something went wrong with downloading content'
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    } else pauseUnlessCanceled(error)
  }

  async function downloadPublication(): Promise<void> {
    state.phase = 'downloading'
    // Otherwise, the download would first wait for content that the page can do without.
    priorityContent.skipOptional()
    const isStillDownloading = () => state.phase === 'downloading'
    try {
      // "Amiri" is the font for books in Arabic and Persian.
      const fonts = [...FontLoader.getBookFontNames(), 'Amiri']
      await FontLoader.downloadFonts(fonts).catch((error) => logger.warn(`font loading error: ${error}`))
      const missing = await listMissingAssets(bookId, state.fileStatus?.hasAudio ?? false)
      if (!isStillDownloading()) return
      state.queue = missing
      await Promise.all(missing.map((assetType) => AssetsManager.downloadAsset(bookId, assetType)))
      // Also ends a download for which no event arrives, because all files were on the device already.
      if (isStillDownloading()) await runPostAction()
      const fileStatus = await loadFileStatus()
      if (isStillDownloading()) Object.assign(state, { fileStatus, phase: 'idle' })
    } catch (error) {
      // The failure of a cancelled download is expected, and `cancelDownloadOrUpdate` sets the phase.
      if (!isUpdatingOrCanceling(state.phase)) await handleDownloadError(error)
    }
  }

  async function downloadIfSupported(): Promise<void> {
    if (!(await AssetsManager.fileTransportAvailable())) {
      return store.dispatch('ManagePopupStore/openUsageSuggestionPopup')
    }
    // Asks the browser to keep the files when space runs low. The download also works if the user refuses.
    void fileSystem.keepForGood?.().catch(() => undefined)
    return downloadPublication()
  }

  /** Updates the publication, or waits for the update that an earlier button for this book has started. */
  async function runUpdate(): Promise<void> {
    Object.assign(state, { phase: 'updating', percent: 0 })
    const existingUpdate = runningUpdates.get(bookId)
    const update = existingUpdate ?? AssetsManager.updatePublication(bookId)
    runningUpdates.set(bookId, update)
    try {
      await update
      await runPostAction()
      Object.assign(state, { fileStatus: await loadFileStatus(), phase: 'idle' })
      // Each update is reported once: by the button that has started it, even if that was unmounted in the meantime.
      if (!existingUpdate) onEvent({ type: DownloaderEvents.UPDATED, data: { bookId } })
    } catch (error) {
      if (isCancellation(error)) state.phase = 'idle'
      else {
        state.phase = 'updatePaused'
        logger.error(`Get error on update download book id ${bookId} error ${formatDownloadError(error)}`)
      }
    }
    runningUpdates.delete(bookId)
  }

  /** Deletes files. The events for this reset the button. */
  async function runRemoval(removeFiles: () => Promise<void>): Promise<void> {
    try {
      await removeFiles()
      await runPostAction()
    } catch (error) {
      logger.error(`Get error on delete book id ${bookId} error ${formatDownloadError(error)}`)
    }
  }

  const actions: Record<DownloaderControlId, () => Promise<void>> = {
    Download: downloadIfSupported,
    DownloadAudio: downloadIfSupported,
    DeleteAudio: () =>
      runRemoval(async () => AssetsManager.removeAssets(bookId, await AssetsManager.getAssetNameAudioList())),
    Delete: () => runRemoval(() => AssetsManager.removePublication(bookId)),
    Update: runUpdate,
    DownloadingPaused: () => (state.phase === 'updatePaused' ? runUpdate() : downloadPublication()),
    Cancel: cancelDownloadOrUpdate,
    // Never offered at present, because SD cards are no longer supported.
    OnSDCard: async () => logger.warn('_onSdCard'),
  }

  /**
   * Loads the status of the files and listens to their changes. Called again when the status may be outdated, but does
   * not interrupt an action of this button.
   */
  async function initDownloader(): Promise<void> {
    if (hasUnfinishedAction(state.phase)) return
    try {
      const fileStatus = await loadFileStatus()
      // The button is gone, so nothing would remove the listener.
      if (isUnmounted) return
      await AssetsManager.addChangeListener(bookId, changeNotifier, listenerId)
      const queue = await AssetsManager.getAssetQueueById(bookId)
      // The user has clicked the button in the meantime, which has set the state.
      if (hasUnfinishedAction(state.phase)) return
      Object.assign(state, { fileStatus, queue, phase: 'idle', percent: 0 })
      onEvent({ type: DownloaderEvents.INIT, data: { trackingItemView: fileStatus } })
      // If the files are complete and up to date, this also runs the post action and sends `DOWNLOADED`.
      await setProgress(toPercent(fileStatus.progress, fileStatus.totalFiles))
      if (runningUpdates.has(bookId)) void runUpdate()
    } catch (error) {
      logger.error(`get error for bookId:${bookId}, error: ${error}`)
      state.phase = 'unreadable'
      onEvent({ type: DownloaderEvents.ERROR, data: { error, bookId } })
    }
  }

  /** Asks the server for a newer version, which was not possible offline. If there is one, offers an update. */
  async function checkForUpdate(): Promise<void> {
    try {
      await AssetsManager.initBookAssets(bookId, true)
      if ((await loadFileStatus()).outdatedData) await initDownloader()
    } catch (error) {
      logger.warn(`The check for a newer version of ${bookId} has failed: ${error}`)
    }
  }

  function repeatFailedRequests(round: number, previousRound: number): void {
    // The round is 0 while the device is offline.
    if (!round) return
    const wasOffline = !previousRound
    if (state.phase === 'unknown' || state.phase === 'unreadable') void initDownloader()
    else if (state.phase === 'updatePaused') void runUpdate()
    // The button offers to remove files only if they are complete and no update is known.
    else if (wasOffline && isRemoval(controlId.value)) void checkForUpdate()
  }

  onMounted(initDownloader)
  watch(() => store.getters['ContextStore/getRetryRound'], repeatFailedRequests)
  const unsubscribe = store.subscribeAction({
    after({ type, payload }) {
      // The reader has looked for a newer version of the open book.
      if (type === 'PublicationStore/initBookAssets' && Object(payload).forced) void initDownloader()
    },
  })
  onBeforeUnmount(() => {
    isUnmounted = true
    unsubscribe()
    void AssetsManager.removeDownloadListener(bookId, listenerId)
  })

  return { state, controlId, runAction: () => actions[controlId.value]() }
}
