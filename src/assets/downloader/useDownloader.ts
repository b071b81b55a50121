import { computed, type ComputedRef, onBeforeUnmount, onMounted, shallowReactive, watch } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { DownloaderEvents, type DownloaderEvent } from '@/assets/downloader/DownloaderEvents'
import {
  getControlId,
  isRemoval,
  toPercent,
  type DownloaderControlId,
} from '@/assets/downloader/downloaderControls'
import {
  AssetChangeEvents,
  type AssetChangeEvent,
  type AssetChangePayload,
} from '@/assets/downloads/AssetChangeEvents'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import { FontLoader } from '@/assets/fonts/FontLoader'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { priorityContent } from '@/core/priorityContent'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetTypes, type AssetType } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'
import { Utils } from '@/core/utilities/Utils'
import { localize } from '@/i18n/LocalizationService'
import { fileSystem } from '@/platform/fileSystem'

/** What the download button of a publication shows. */
type DownloaderPhase =
  /** The state of the files on the device is still being loaded. */
  | 'unknown'
  /** Loading that state has failed. */
  | 'unreadable'
  /** No download is running. The button offers what can be done with the files on the device. */
  | 'idle'
  /** Files arrive from a download that this button did not start. */
  | 'arriving'
  | 'downloading'
  | 'canceling'
  | 'paused'
  | 'updating'
  | 'updatePaused'

interface DownloaderState {
  phase: DownloaderPhase
  /** The state of the files on the device. Undefined until it is loaded. */
  view?: PublicationTrackingItemView
  /** Percentage of the publication's files that are on the device. */
  percent: number
  /** Asset types whose download is not complete. */
  queue: AssetType[]
}

interface Downloader {
  state: Readonly<DownloaderState>
  /** The action that the button offers. */
  controlId: ComputedRef<DownloaderControlId>
  /** Runs the action that the button offers. */
  runAction: () => Promise<void>
}

/** A store action that is dispatched after files have been downloaded or deleted. */
export type PostAction = 'LibraryStore/updatePublicationSource'

const logger = getLogger('Downloader')

/** Running updates by book id. They continue when the button is unmounted. The next button for the book shows them. */
const runningUpdates = new Map<string, Promise<unknown>>()

/** In these phases, the control does not depend on the files on the device. */
const busyControls: Partial<Record<DownloaderPhase, DownloaderControlId>> = {
  arriving: 'Cancel',
  downloading: 'Cancel',
  canceling: 'Cancel',
  updating: 'Cancel',
  paused: 'DownloadingPaused',
  updatePaused: 'DownloadingPaused',
}

const formatError = (error: unknown): string =>
  error instanceof Error ? String(error) : JSON.stringify(error, null, 2)

const getErrorType = (error: unknown): unknown => Object(error).type

/** The logic of the download button: tracks the publication's files on the device, and downloads or deletes them. */
export function useDownloader(
  bookId: string,
  postAction: PostAction | '',
  onEvent: (event: DownloaderEvent) => void,
): Downloader {
  const store = useAppStore()
  const listenerId = `changeNotifierId${Utils.shortUuid()}`
  const state = shallowReactive<DownloaderState>({ phase: 'unknown', percent: 0, queue: [] })
  const controlId = computed(
    () => busyControls[state.phase] ?? (state.view ? getControlId(state.view) : 'Download'),
  )

  let isUnmounted = false

  const isDownloadingOrUpdating = (): boolean => state.phase === 'downloading' || state.phase === 'updating'
  /** These phases last until all files have been downloaded or deleted, whatever events arrive before. */
  const isUpdatingOrCanceling = (): boolean => state.phase === 'updating' || state.phase === 'canceling'
  /** Whether an action of this button has not finished yet. Until then, other downloads do not change the button. */
  const hasUnfinishedTask = (): boolean =>
    state.phase === 'downloading' || isUpdatingOrCanceling() || state.phase === 'updatePaused'
  /** False while only the text is downloaded automatically. The button must then still offer to download the audio. */
  const isRequestedByUser = (): boolean =>
    isDownloadingOrUpdating() || !state.view?.hasAudio || state.queue.includes(AssetTypes.AUDIO)
  const isOnline = (): boolean => store.getters['ContextStore/isOnline']
  const loadView = () => AssetsManager.getPublicationTrackingItemView(bookId)

  async function runPostAction(): Promise<void> {
    if (!postAction) return
    try {
      await store.dispatch(postAction, { bookId })
    } catch (error) {
      logger.error(`${postAction} has failed for book ${bookId}: ${formatError(error)}`)
    }
  }

  /** Updates the catalogue before the button says "Remove", because users may close the tab as soon as they see it. */
  async function finishDownload(): Promise<void> {
    const trackingItemView = await loadView()
    await runPostAction()
    Object.assign(state, { view: trackingItemView, phase: 'idle' })
    onEvent({ type: DownloaderEvents.DOWNLOADED, data: { trackingItemView } })
  }

  /** Updates the percentage, and the phase if files are arriving or the download is complete. */
  async function setProgress(percent: number): Promise<void> {
    const oldPercent = state.percent
    state.percent = percent
    if (percent === oldPercent || percent === 0) return
    if (percent === 100) {
      if (!state.view?.outdatedData && !isUpdatingOrCanceling()) await finishDownload()
      return
    }
    if (hasUnfinishedTask() || !isOnline() || !isRequestedByUser()) return
    // The first percentage above 0 may only count text that was downloaded earlier. Then no files are arriving.
    if (oldPercent !== 0 || !state.view?.isContentDownloaded) state.phase = 'arriving'
  }

  /** Loads the state of the files again. If it has changed, also runs the post action. */
  async function refreshView(): Promise<void> {
    const { progress, isContentDownloaded, isAudioDownloaded } = await loadView()
    const hasChanged =
      state.view?.isContentDownloaded !== isContentDownloaded ||
      state.view.isAudioDownloaded !== isAudioDownloaded
    if (state.view) state.view = { ...state.view, progress, isContentDownloaded, isAudioDownloaded }
    if (hasChanged) await runPostAction()
  }

  /** Resets the progress after files have been deleted or a download was cancelled. */
  async function resetState(): Promise<void> {
    state.percent = 0
    if (!isUpdatingOrCanceling()) state.phase = 'idle'
    await runPostAction()
  }

  function pauseUnlessCanceled(error: unknown): void {
    const isCanceled = getErrorType(error) === ErrorTypes.CLEAR_QUEUE
    if (isCanceled) {
      state.phase = 'idle'
      return
    }
    // The ERROR event has already paused the download. It is sent before the download rejects.
    if (state.phase === 'paused') return
    state.phase = 'paused'
    logger.error(`Get error on download book id ${bookId} error ${formatError(error)}`)
  }

  async function handleChange(payload: AssetChangePayload, event: AssetChangeEvent): Promise<void> {
    switch (event) {
      case AssetChangeEvents.DOWNLOAD:
        return setProgress(toPercent(payload.progress ?? 0, payload.totalFiles ?? 0))
      case AssetChangeEvents.ASSET_DOWNLOADED:
        await refreshView()
        if (!hasUnfinishedTask() && state.percent !== 100) state.phase = 'idle'
        return
      case AssetChangeEvents.ASSET_CANCELED:
        await refreshView()
        return resetState()
      case AssetChangeEvents.ASSETS_REMOVED:
        await refreshView()
        await resetState()
        // The page needs this event, because the book can no longer be played offline.
        if (state.view) onEvent({ type: DownloaderEvents.DELETED, data: { trackingItemView: state.view } })
        return
      case AssetChangeEvents.CANCEL:
        return resetState()
      case AssetChangeEvents.REMOVE: {
        const trackingItemView = await loadView()
        Object.assign(state, { view: trackingItemView, phase: 'idle', percent: 0 })
        return onEvent({ type: DownloaderEvents.DELETED, data: { trackingItemView } })
      }
      case AssetChangeEvents.ERROR:
        if (!isUpdatingOrCanceling() && isRequestedByUser()) pauseUnlessCanceled(payload)
    }
  }

  const changeNotifier = (payload: AssetChangePayload, event: AssetChangeEvent): void => {
    handleChange(payload, event).catch((error) =>
      logger.error(`The event "${event}" of book ${bookId} was not handled: ${formatError(error)}`),
    )
  }

  /** Loads the state of the files, also again when it may have changed. Does not interrupt an action of this button. */
  async function initDownloader(): Promise<void> {
    if (hasUnfinishedTask()) return
    try {
      const view = await loadView()
      if (isUnmounted) return
      await AssetsManager.addChangeListener(bookId, changeNotifier, listenerId)
      const queue = await AssetsManager.getAssetQueueById(bookId)
      // The user has clicked the button in the meantime, which has set the state.
      if (hasUnfinishedTask()) return
      Object.assign(state, { view, queue, phase: 'idle', percent: 0 })
      onEvent({ type: DownloaderEvents.INIT, data: { trackingItemView: view } })
      await setProgress(toPercent(view.progress, view.totalFiles))
      if (runningUpdates.has(bookId)) void runUpdate()
    } catch (error) {
      logger.error(`get error for bookId:${bookId}, error: ${error}`)
      state.phase = 'unreadable'
      onEvent({ type: DownloaderEvents.ERROR, data: { error, bookId } })
    }
  }

  async function cancelDownloadOrUpdate(): Promise<void> {
    if (state.phase === 'updating') return AssetsManager.cancelUpdate(bookId)
    if (state.phase === 'canceling') return
    state.phase = 'canceling'
    try {
      for (const assetType of state.queue.toReversed()) {
        await AssetsManager.cancelDownloadingAsset(bookId, assetType)
      }
      state.queue = []
      await refreshView()
      await resetState()
      state.phase = 'idle'
    } catch (error) {
      logger.error(`Get error on cancel download book id ${bookId} error ${formatError(error)}`)
      Object.assign(state, { phase: 'paused', percent: 0 })
    }
  }

  async function handleFailure(error: unknown): Promise<void> {
    if (isDeviceFull(error)) {
      void store.dispatch('ManagePopupStore/openErrorToaster', {
        text: localize('App.Filesystem.Size.error'),
      })
      await cancelDownloadOrUpdate()
    } else if (getErrorType(error) === ErrorTypes.INVALID_ASSET_VERSION_FILE) {
      logger.fatal(`The file map of book ${bookId} is incomplete: ${formatError(error)}`)
      void AssetsManager.cancelDownload(bookId)
      const text = 'Oops, something went wrong with downloading content'
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    } else pauseUnlessCanceled(error)
  }

  async function listMissingAssets(): Promise<AssetType[]> {
    const names = await AssetsManager.getAssetNameList(state.view?.hasAudio ?? false)
    const missing: AssetType[] = []
    for (const name of names) {
      if (!(await AssetsManager.isAssetDownloaded(bookId, name))) missing.push(name)
    }
    return missing
  }

  async function downloadPublication(): Promise<void> {
    state.phase = 'downloading'
    priorityContent.skipOptional()
    const isStillDownloading = () => state.phase === 'downloading'
    try {
      const fonts = [...FontLoader.getBookFontNames(), 'Amiri']
      await FontLoader.downloadFonts(fonts).catch((error) => logger.warn(`font loading error: ${error}`))
      const missing = await listMissingAssets()
      if (!isStillDownloading()) return
      state.queue = missing
      await Promise.all(missing.map((name) => AssetsManager.downloadAsset(bookId, name)))
      if (isStillDownloading()) await runPostAction()
      const view = await loadView()
      if (isStillDownloading()) Object.assign(state, { view, phase: 'idle' })
    } catch (error) {
      if (!isUpdatingOrCanceling()) await handleFailure(error)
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

  async function runUpdate(): Promise<void> {
    Object.assign(state, { phase: 'updating', percent: 0 })
    const existingUpdate = runningUpdates.get(bookId)
    const updateResult = existingUpdate ?? AssetsManager.updatePublication(bookId)
    runningUpdates.set(bookId, updateResult)
    try {
      await updateResult
      await runPostAction()
      Object.assign(state, { view: await loadView(), phase: 'idle' })
      if (!existingUpdate) onEvent({ type: DownloaderEvents.UPDATED, data: { bookId } })
    } catch (error) {
      const isCanceled = getErrorType(error) === ErrorTypes.CLEAR_QUEUE
      state.phase = isCanceled ? 'idle' : 'updatePaused'
      if (!isCanceled)
        logger.error(`Get error on update download book id ${bookId} error ${formatError(error)}`)
    }
    runningUpdates.delete(bookId)
  }

  async function runRemoval(removeFiles: () => Promise<void>): Promise<void> {
    try {
      await removeFiles()
      await runPostAction()
    } catch (error) {
      logger.error(`Get error on delete book id ${bookId} error ${formatError(error)}`)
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
    OnSDCard: async () => logger.warn('_onSdCard'),
  }

  /** Offers an update if the server has a newer version. This is unknown for books that were opened offline. */
  async function checkForUpdate(): Promise<void> {
    try {
      await AssetsManager.initBookAssets(bookId, true)
      if ((await loadView()).outdatedData) await initDownloader()
    } catch (error) {
      logger.warn(`The check for a newer version of ${bookId} has failed: ${error}`)
    }
  }

  onMounted(initDownloader)
  watch(isOnline, (isNowOnline) => {
    if (!isNowOnline) return
    if (state.phase === 'unknown' || state.phase === 'unreadable') void initDownloader()
    else if (state.phase === 'updatePaused') void runUpdate()
    else if (isRemoval(controlId.value)) void checkForUpdate()
  })
  const unsubscribe = store.subscribeAction({
    after({ type, payload }) {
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
