import { computed, type ComputedRef, onBeforeUnmount, onMounted, shallowReactive, watch } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { DownloaderEvents, type DownloaderEvent } from '@/assets/downloader/DownloaderEvents'
import {
  chooseControl,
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
import { awaitedContent } from '@/core/awaitedContent'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetTypes, type AssetType } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'
import { Utils } from '@/core/utilities/Utils'
import { localize } from '@/i18n/LocalizationService'
import { fileSystem } from '@/platform/fileSystem'

/** What a publication's button is about. */
type DownloaderPhase =
  /** The device has not answered yet. */
  | 'unknown'
  | 'unreadable'
  /** Nothing is on its way: the button offers what can be done with what is there. */
  | 'settled'
  /** Files come that somebody has asked for before, or elsewhere. */
  | 'arriving'
  | 'downloading'
  | 'withdrawing'
  | 'paused'
  | 'updating'
  | 'updatePaused'

interface DownloaderState {
  phase: DownloaderPhase
  view?: PublicationTrackingItemView
  /** Of the files on the device. */
  percent: number
  queue: AssetType[]
}

interface Downloader {
  state: Readonly<DownloaderState>
  control: ComputedRef<DownloaderControlId>
  press: () => Promise<void>
}

/** After it the files of the publication lie elsewhere. */
export type PostAction = 'LibraryStore/updatePublicationSource'

const logger = getLogger('Downloader')

/** An update outlives its button, which leaves the page with the header; the next one takes it over. */
const updates = new Map<string, Promise<unknown>>()

const busyControls: Partial<Record<DownloaderPhase, DownloaderControlId>> = {
  arriving: 'Cancel',
  downloading: 'Cancel',
  withdrawing: 'Cancel',
  updating: 'Cancel',
  paused: 'DownloadingPaused',
  updatePaused: 'DownloadingPaused',
}

const describe = (error: unknown): string =>
  error instanceof Error ? String(error) : JSON.stringify(error, null, 2)

const typeOf = (error: unknown): unknown => Object(error).type

/** Follows what lies of a publication on the device, and changes it when the button is pressed. */
export function useDownloader(
  bookId: string,
  postAction: PostAction | '',
  tell: (event: DownloaderEvent) => void,
): Downloader {
  const store = useAppStore()
  const listenerId = `changeNotifierId${Utils.shortUuid()}`
  const state = shallowReactive<DownloaderState>({ phase: 'unknown', percent: 0, queue: [] })
  const control = computed(
    () => busyControls[state.phase] ?? (state.view ? chooseControl(state.view) : 'Download'),
  )

  let hasLeft = false

  const isWorking = (): boolean => state.phase === 'downloading' || state.phase === 'updating'
  /** No event ends it before its last file has come or gone. */
  const endsByItself = (): boolean => state.phase === 'updating' || state.phase === 'withdrawing'
  /** What this button has begun and not ended: the events of others change what it shows only in between. */
  const isHeld = (): boolean =>
    state.phase === 'downloading' || endsByItself() || state.phase === 'updatePaused'
  /** The text of a book comes by itself: meanwhile one can still ask for its sound. */
  const isAskedFor = (): boolean =>
    isWorking() || !state.view?.hasAudio || state.queue.includes(AssetTypes.AUDIO)
  const isOnline = (): boolean => store.getters['ContextStore/isOnline']
  const readView = () => AssetsManager.getPublicationTrackingItemView(bookId)

  async function runPostAction(): Promise<void> {
    if (!postAction) return
    try {
      await store.dispatch(postAction, { bookId })
    } catch (error) {
      logger.error(`Get error after a change of book id ${bookId} error ${describe(error)}`)
    }
  }

  /** Whoever sees the removal may close the tab: the catalogue knows of the files by then. */
  async function tellDownloaded(): Promise<void> {
    const trackingItemView = await readView()
    await runPostAction()
    Object.assign(state, { view: trackingItemView, phase: 'settled' })
    tell({ type: DownloaderEvents.DOWNLOADED, data: { trackingItemView } })
  }

  async function setProgress(percent: number): Promise<void> {
    const old = state.percent
    state.percent = percent
    if (percent === old || percent === 0) return
    if (percent === 100) {
      if (!state.view?.outdatedData && !endsByItself()) await tellDownloaded()
      return
    }
    if (isHeld() || !isOnline() || !isAskedFor()) return
    if (old !== 0 || !state.view?.isContentDownloaded) state.phase = 'arriving'
  }

  async function refreshFlags(): Promise<void> {
    const { progress, isContentDownloaded, isAudioDownloaded } = await readView()
    const hasChanged =
      state.view?.isContentDownloaded !== isContentDownloaded ||
      state.view.isAudioDownloaded !== isAudioDownloaded
    if (state.view) state.view = { ...state.view, progress, isContentDownloaded, isAudioDownloaded }
    if (hasChanged) await runPostAction()
  }

  async function reset(): Promise<void> {
    state.percent = 0
    if (!endsByItself()) state.phase = 'settled'
    await runPostAction()
  }

  function pause(error: unknown): void {
    if (typeOf(error) === ErrorTypes.CLEAR_QUEUE) {
      state.phase = 'settled'
      return
    }
    // The event of a failure comes before the failure itself.
    if (state.phase === 'paused') return
    state.phase = 'paused'
    logger.error(`Get error on download book id ${bookId} error ${describe(error)}`)
  }

  async function follow(payload: AssetChangePayload, event: AssetChangeEvent): Promise<void> {
    switch (event) {
      case AssetChangeEvents.DOWNLOAD:
        return setProgress(toPercent(payload.progress ?? 0, payload.totalFiles ?? 0))
      case AssetChangeEvents.ASSET_DOWNLOADED:
        await refreshFlags()
        if (!isHeld() && state.percent !== 100) state.phase = 'settled'
        return
      case AssetChangeEvents.ASSET_CANCELED:
        await refreshFlags()
        return reset()
      case AssetChangeEvents.ASSETS_REMOVED:
        await refreshFlags()
        await reset()
        // Without a network the book cannot be played any more.
        if (state.view) tell({ type: DownloaderEvents.DELETED, data: { trackingItemView: state.view } })
        return
      case AssetChangeEvents.CANCEL:
        return reset()
      case AssetChangeEvents.REMOVE: {
        const trackingItemView = await readView()
        Object.assign(state, { view: trackingItemView, phase: 'settled', percent: 0 })
        return tell({ type: DownloaderEvents.DELETED, data: { trackingItemView } })
      }
      case AssetChangeEvents.ERROR:
        if (!endsByItself() && isAskedFor()) pause(payload)
    }
  }

  const changeNotifier = (payload: AssetChangePayload, event: AssetChangeEvent): void => {
    follow(payload, event).catch((error) =>
      logger.error(`Get error on ${event} of book id ${bookId} error ${describe(error)}`),
    )
  }

  async function initDownloader(): Promise<void> {
    if (isHeld()) return
    try {
      const view = await readView()
      if (hasLeft) return
      await AssetsManager.addChangeListener(bookId, changeNotifier, listenerId)
      const queue = await AssetsManager.getAssetQueueById(bookId)
      // It was pressed meanwhile.
      if (isHeld()) return
      Object.assign(state, { view, queue, phase: 'settled', percent: 0 })
      tell({ type: DownloaderEvents.INIT, data: { trackingItemView: view } })
      await setProgress(toPercent(view.progress, view.totalFiles))
      if (updates.has(bookId)) void update()
    } catch (error) {
      logger.error(`get error for bookId:${bookId}, error: ${error}`)
      state.phase = 'unreadable'
      tell({ type: DownloaderEvents.ERROR, data: { error, bookId } })
    }
  }

  async function cancel(): Promise<void> {
    if (state.phase === 'updating') return AssetsManager.cancelUpdate(bookId)
    if (state.phase === 'withdrawing') return
    state.phase = 'withdrawing'
    try {
      for (const assetType of state.queue.toReversed()) {
        await AssetsManager.cancelDownloadingAsset(bookId, assetType)
      }
      state.queue = []
      await refreshFlags()
      await reset()
      state.phase = 'settled'
    } catch (error) {
      logger.error(`Get error on cancel download book id ${bookId} error ${describe(error)}`)
      Object.assign(state, { phase: 'paused', percent: 0 })
    }
  }

  async function handleFailure(error: unknown): Promise<void> {
    if (isDeviceFull(error)) {
      void store.dispatch('ManagePopupStore/openErrorToaster', {
        text: localize('App.Filesystem.Size.error'),
      })
      await cancel()
    } else if (typeOf(error) === ErrorTypes.INVALID_ASSET_VERSION_FILE) {
      logger.fatal(`Book ${bookId} names a file without a version: ${describe(error)}`)
      void AssetsManager.cancelDownload(bookId)
      const text = 'Oops, something went wrong with downloading content'
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    } else pause(error)
  }

  async function listMissingAssets(): Promise<AssetType[]> {
    const names = await AssetsManager.getAssetNameList(state.view?.hasAudio ?? false)
    const missing: AssetType[] = []
    for (const name of names) if (!(await AssetsManager.isAssetDownloaded(bookId, name))) missing.push(name)
    return missing
  }

  async function downloadPublication(): Promise<void> {
    state.phase = 'downloading'
    awaitedContent.hurry()
    const isGoingOn = () => state.phase === 'downloading'
    try {
      const fonts = [...FontLoader.getBookFontNames(), 'Amiri']
      await FontLoader.downloadFonts(fonts).catch((error) => logger.warn(`font loading error: ${error}`))
      const missing = await listMissingAssets()
      if (!isGoingOn()) return
      state.queue = missing
      await Promise.all(missing.map((name) => AssetsManager.downloadAsset(bookId, name)))
      if (isGoingOn()) await runPostAction()
      const view = await readView()
      if (isGoingOn()) Object.assign(state, { view, phase: 'settled' })
    } catch (error) {
      if (!endsByItself()) await handleFailure(error)
    }
  }

  async function download(): Promise<void> {
    if (!(await AssetsManager.fileTransportAvailable())) {
      return store.dispatch('ManagePopupStore/openUsageSuggestionPopup')
    }
    // Some browsers ask the user, and a refusal changes nothing.
    void fileSystem.keepForGood?.().catch(() => undefined)
    return downloadPublication()
  }

  async function update(): Promise<void> {
    Object.assign(state, { phase: 'updating', percent: 0 })
    const running = updates.get(bookId)
    const arrival = running ?? AssetsManager.updatePublication(bookId)
    updates.set(bookId, arrival)
    try {
      await arrival
      await runPostAction()
      Object.assign(state, { view: await readView(), phase: 'settled' })
      if (!running) tell({ type: DownloaderEvents.UPDATED, data: { bookId } })
    } catch (error) {
      const isWithdrawn = typeOf(error) === ErrorTypes.CLEAR_QUEUE
      state.phase = isWithdrawn ? 'settled' : 'updatePaused'
      if (!isWithdrawn)
        logger.error(`Get error on update download book id ${bookId} error ${describe(error)}`)
    }
    updates.delete(bookId)
  }

  async function remove(removeFiles: () => Promise<void>): Promise<void> {
    try {
      await removeFiles()
      await runPostAction()
    } catch (error) {
      logger.error(`Get error on delete book id ${bookId} error ${describe(error)}`)
    }
  }

  const actions: Record<DownloaderControlId, () => Promise<void>> = {
    Download: download,
    DownloadAudio: download,
    DeleteAudio: () =>
      remove(async () => AssetsManager.removeAssets(bookId, await AssetsManager.getAssetNameAudioList())),
    Delete: () => remove(() => AssetsManager.removePublication(bookId)),
    Update: update,
    DownloadingPaused: () => (state.phase === 'updatePaused' ? update() : downloadPublication()),
    Cancel: cancel,
    OnSDCard: async () => logger.warn('_onSdCard'),
  }

  /** Who has opened a saved book without a network can't know of a newer version. */
  async function lookForUpdate(): Promise<void> {
    try {
      await AssetsManager.initBookAssets(bookId, true)
      if ((await readView()).outdatedData) await initDownloader()
    } catch (error) {
      logger.warn(`Whether ${bookId} has a newer version is unknown: ${error}`)
    }
  }

  onMounted(initDownloader)
  watch(isOnline, (isNowOnline) => {
    if (!isNowOnline) return
    if (state.phase === 'unknown' || state.phase === 'unreadable') void initDownloader()
    else if (state.phase === 'updatePaused') void update()
    else if (isRemoval(control.value)) void lookForUpdate()
  })
  const unsubscribe = store.subscribeAction({
    after({ type, payload }) {
      if (type === 'PublicationStore/initBookAssets' && Object(payload).forced) void initDownloader()
    },
  })
  onBeforeUnmount(() => {
    hasLeft = true
    unsubscribe()
    void AssetsManager.removeDownloadListener(bookId, listenerId)
  })

  return { state, control, press: () => actions[control.value]() }
}
