import { shallowReactive } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { toPercent } from '@/assets/downloader/downloaderControls'
import { DownloaderEvents, type DownloaderEvent } from '@/assets/downloader/DownloaderEvents'
import {
  hasUnfinishedAction,
  isUpdatingOrCanceling,
  type DownloaderPhase,
} from '@/assets/downloader/downloaderPhases'
import { formatDownloadError, isCancellation } from '@/assets/downloader/downloadErrors'
import {
  AssetChangeEvents,
  type AssetChangeEvent,
  type AssetChangePayload,
} from '@/assets/downloads/AssetChangeEvents'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { AssetTypes, type AssetType } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'

export interface DownloaderState {
  phase: DownloaderPhase
  /** Which files of the publication are on the device. Undefined until this has been loaded. */
  fileStatus?: PublicationTrackingItemView
  /** Percentage of the publication's files that are on the device. */
  percent: number
  /** Asset types whose download is not complete. */
  queue: AssetType[]
}

/** A store action that is dispatched after files have been downloaded or deleted. */
export type PostAction = 'LibraryStore/updatePublicationSource'

const logger = getLogger('Downloader')

/**
 * The state of the download button. `changeNotifier` updates it when files of the publication are downloaded or
 * deleted, by this button or by anything else.
 */
export function useDownloaderState(
  bookId: string,
  postAction: PostAction | '',
  onEvent: (event: DownloaderEvent) => void,
) {
  const store = useAppStore()
  const state = shallowReactive<DownloaderState>({ phase: 'unknown', percent: 0, queue: [] })

  const loadFileStatus = () => AssetsManager.getPublicationTrackingItemView(bookId)

  async function runPostAction(): Promise<void> {
    if (!postAction) return
    try {
      await store.dispatch(postAction, { bookId })
    } catch (error) {
      logger.error(`${postAction} has failed for book ${bookId}: ${formatDownloadError(error)}`)
    }
  }

  /** Loads the status of the files again. If it has changed, also runs the post action. */
  async function refreshFileStatus(): Promise<void> {
    const { progress, isContentDownloaded, isAudioDownloaded } = await loadFileStatus()
    const before = state.fileStatus
    const hasChanged =
      before?.isContentDownloaded !== isContentDownloaded || before.isAudioDownloaded !== isAudioDownloaded
    if (before) state.fileStatus = { ...before, progress, isContentDownloaded, isAudioDownloaded }
    if (hasChanged) await runPostAction()
  }

  /** Removes the progress after files have been deleted or a download was cancelled, and runs the post action. */
  async function resetButton(): Promise<void> {
    state.percent = 0
    if (!isUpdatingOrCanceling(state.phase)) state.phase = 'idle'
    await runPostAction()
  }

  /** Updates the catalogue before the button says "Remove", because users may close the tab as soon as they see it. */
  async function finishDownload(): Promise<void> {
    const trackingItemView = await loadFileStatus()
    await runPostAction()
    Object.assign(state, { fileStatus: trackingItemView, phase: 'idle' })
    onEvent({ type: DownloaderEvents.DOWNLOADED, data: { trackingItemView } })
  }

  /** False while only the text is downloaded automatically. The button must then still offer to download the audio. */
  const isWholeBookInQueue = (): boolean =>
    !state.fileStatus?.hasAudio || state.queue.includes(AssetTypes.AUDIO)

  /** Updates the percentage, and the phase if a download is running or complete. */
  async function setProgress(percent: number): Promise<void> {
    const percentBefore = state.percent
    state.percent = percent
    if (percent === percentBefore || percent === 0) return
    if (percent === 100) {
      const isDownloadComplete = !state.fileStatus?.outdatedData && !isUpdatingOrCanceling(state.phase)
      if (isDownloadComplete) await finishDownload()
      return
    }
    const isOnline = store.getters['ContextStore/isOnline']
    if (hasUnfinishedAction(state.phase) || !isOnline || !isWholeBookInQueue()) return
    // The first percentage above 0 may only count text that was downloaded earlier. Then no download is running.
    const isDownloadRunning = percentBefore !== 0 || !state.fileStatus?.isContentDownloaded
    if (isDownloadRunning) state.phase = 'watchingDownload'
  }

  function pauseUnlessCanceled(error: unknown): void {
    if (isCancellation(error)) {
      state.phase = 'idle'
      return
    }
    // The ERROR event has already paused the download. It is sent before the download rejects.
    if (state.phase === 'downloadPaused') return
    state.phase = 'downloadPaused'
    logger.error(`Get error on download book id ${bookId} error ${formatDownloadError(error)}`)
  }

  async function handleChange(payload: AssetChangePayload, event: AssetChangeEvent): Promise<void> {
    switch (event) {
      case AssetChangeEvents.DOWNLOAD:
        return setProgress(toPercent(payload.progress ?? 0, payload.totalFiles ?? 0))
      case AssetChangeEvents.ASSET_DOWNLOADED:
        await refreshFileStatus()
        // At 100 %, `finishDownload` sets the phase, but only after it has updated the catalogue.
        if (!hasUnfinishedAction(state.phase) && state.percent !== 100) state.phase = 'idle'
        return
      case AssetChangeEvents.ASSET_CANCELED:
        await refreshFileStatus()
        return resetButton()
      case AssetChangeEvents.ASSETS_REMOVED:
        await refreshFileStatus()
        await resetButton()
        // The page needs this event, because the book can no longer be played offline.
        if (state.fileStatus) {
          onEvent({ type: DownloaderEvents.DELETED, data: { trackingItemView: state.fileStatus } })
        }
        return
      case AssetChangeEvents.CANCEL:
        return resetButton()
      case AssetChangeEvents.REMOVE: {
        const trackingItemView = await loadFileStatus()
        Object.assign(state, { fileStatus: trackingItemView, phase: 'idle', percent: 0 })
        return onEvent({ type: DownloaderEvents.DELETED, data: { trackingItemView } })
      }
      case AssetChangeEvents.ERROR: {
        const isShownDownload = state.phase === 'downloading' || isWholeBookInQueue()
        if (isShownDownload && !isUpdatingOrCanceling(state.phase)) pauseUnlessCanceled(payload)
      }
    }
  }

  /** The listener that receives the changes. Despite its name, it does not send any. */
  const changeNotifier = (payload: AssetChangePayload, event: AssetChangeEvent): void => {
    handleChange(payload, event).catch((error) =>
      logger.error(`The event "${event}" of book ${bookId} was not handled: ${formatDownloadError(error)}`),
    )
  }

  return {
    state,
    loadFileStatus,
    refreshFileStatus,
    runPostAction,
    resetButton,
    setProgress,
    pauseUnlessCanceled,
    changeNotifier,
  }
}
