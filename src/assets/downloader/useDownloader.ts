import { computed, onBeforeUnmount, onMounted, ref, shallowRef, watch, type ComputedRef, type Ref } from 'vue'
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
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetTypes, type AssetType } from '@/core/constants/files/AssetTypes'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/store'
import { Utils } from '@/core/utilities/Utils'
import { localize } from '@/i18n/LocalizationService'
import { fileSystem } from '@/platform/fileSystem'

interface Downloader {
  /** Of the files on the device, in percent. */
  progress: Ref<number>
  current: Ref<DownloaderControlId>
  hasFailed: Ref<boolean>
  view: ComputedRef<PublicationTrackingItemView | undefined>
  press: () => Promise<void>
}

/** After it the files of the publication lie elsewhere. */
export type PostAction = 'LibraryStore/updatePublicationSource'

const logger = getLogger('Downloader')

/** An update outlives its button, which leaves the page with the header; the next one takes it over. */
const updates = new Map<string, Promise<unknown>>()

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
  const view = shallowRef<PublicationTrackingItemView>()
  const progress = ref(0)
  const current = ref<DownloaderControlId>('Download')
  const hasFailed = ref(false)
  /** What this button does now; the events of others may change what it shows only in between. */
  let task: 'download' | 'update' | undefined
  let isInitialised = false
  let isUpdateBroken = false
  let assetsInQueue: AssetType[] = []

  /** The text of a book comes by itself: meanwhile one can still ask for its sound. */
  const isAskedFor = (): boolean =>
    Boolean(task) || !view.value?.hasAudio || assetsInQueue.includes(AssetTypes.AUDIO)
  const isOnline = (): boolean => store.getters['ContextStore/isOnline']
  const readView = () => AssetsManager.getPublicationTrackingItemView(bookId)
  const change = (fields: Partial<PublicationTrackingItemView>): void => {
    if (view.value) view.value = { ...view.value, ...fields }
  }
  const scan = (): void => {
    if (view.value) current.value = chooseControl(view.value)
  }
  const showRemoval = (): void => {
    current.value = view.value?.hasAudio ? 'DeleteAudio' : 'Delete'
  }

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
    view.value = trackingItemView
    showRemoval()
    tell({ type: DownloaderEvents.DOWNLOADED, data: { trackingItemView } })
  }

  async function setProgress(percent: number): Promise<void> {
    const old = progress.value
    progress.value = percent
    if (percent === old || percent === 0) return
    if (percent === 100) {
      if (!view.value?.outdatedData && task !== 'update') await tellDownloaded()
      return
    }
    if (!isOnline() || !isAskedFor()) return
    if (old === 0) change({ isStartedDownload: true })
    if (old !== 0 || !view.value?.isContentDownloaded) current.value = 'Cancel'
  }

  async function refreshFlags(): Promise<void> {
    const { progress: files, isContentDownloaded, isAudioDownloaded } = await readView()
    const hasChanged =
      view.value?.isContentDownloaded !== isContentDownloaded ||
      view.value.isAudioDownloaded !== isAudioDownloaded
    change({ progress: files, isContentDownloaded, isAudioDownloaded })
    if (hasChanged) await runPostAction()
  }

  async function reset(): Promise<void> {
    progress.value = 0
    const { hasAudio, isAudioDownloaded, isContentDownloaded } = view.value ?? {}
    current.value = hasAudio && !isAudioDownloaded && isContentDownloaded ? 'DownloadAudio' : 'Download'
    await runPostAction()
  }

  function pause(error: unknown): void {
    change({ isStartedDownload: false })
    if (typeOf(error) === ErrorTypes.CLEAR_QUEUE) {
      current.value = 'Download'
      return
    }
    // The event of a failure comes before the failure itself.
    if (current.value === 'DownloadingPaused') return
    current.value = 'DownloadingPaused'
    logger.error(`Get error on download book id ${bookId} error ${describe(error)}`)
  }

  async function follow(payload: AssetChangePayload, event: AssetChangeEvent): Promise<void> {
    switch (event) {
      case AssetChangeEvents.DOWNLOAD:
        return setProgress(toPercent(payload.progress ?? 0, payload.totalFiles ?? 0))
      case AssetChangeEvents.ASSET_DOWNLOADED:
        await refreshFlags()
        if (!task && progress.value !== 100) scan()
        return
      case AssetChangeEvents.ASSET_CANCELED:
        await refreshFlags()
        return reset()
      case AssetChangeEvents.ASSETS_REMOVED:
        await refreshFlags()
        await reset()
        // Without a network the book cannot be played any more.
        if (view.value) tell({ type: DownloaderEvents.DELETED, data: { trackingItemView: view.value } })
        return
      case AssetChangeEvents.CANCEL:
        return reset()
      case AssetChangeEvents.REMOVE: {
        const trackingItemView = await readView()
        view.value = trackingItemView
        current.value = 'Download'
        progress.value = 0
        return tell({ type: DownloaderEvents.DELETED, data: { trackingItemView } })
      }
      case AssetChangeEvents.ERROR:
        if (task !== 'update' && isAskedFor()) pause(payload)
    }
  }

  const changeNotifier = (payload: AssetChangePayload, event: AssetChangeEvent): void => {
    follow(payload, event).catch((error) =>
      logger.error(`Get error on ${event} of book id ${bookId} error ${describe(error)}`),
    )
  }

  async function initDownloader(): Promise<void> {
    if (task) return
    try {
      const trackingItemView = await readView()
      await AssetsManager.addChangeListener(bookId, changeNotifier, listenerId)
      assetsInQueue = await AssetsManager.getAssetQueueById(bookId)
      view.value = trackingItemView
      hasFailed.value = false
      scan()
      tell({ type: DownloaderEvents.INIT, data: { trackingItemView } })
      isInitialised = true
      progress.value = 0
      await setProgress(toPercent(trackingItemView.progress, trackingItemView.totalFiles))
      if (updates.has(bookId)) void update()
    } catch (error) {
      logger.error(`get error for bookId:${bookId}, error: ${error}`)
      current.value = 'Download'
      hasFailed.value = true
      tell({ type: DownloaderEvents.ERROR, data: { error, bookId } })
    }
  }

  async function cancel(): Promise<void> {
    if (task === 'update') return AssetsManager.cancelUpdate(bookId)
    task = undefined
    change({ isStartedDownload: false })
    try {
      for (const assetType of assetsInQueue.toReversed()) {
        await AssetsManager.cancelDownloadingAsset(bookId, assetType)
      }
      assetsInQueue = []
      await refreshFlags()
      await reset()
    } catch (error) {
      logger.error(`Get error on cancel download book id ${bookId} error ${describe(error)}`)
      progress.value = 0
      current.value = 'DownloadingPaused'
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
    const names = await AssetsManager.getAssetNameList(view.value?.hasAudio ?? false)
    const missing: AssetType[] = []
    for (const name of names) if (!(await AssetsManager.isAssetDownloaded(bookId, name))) missing.push(name)
    return missing
  }

  async function downloadPublication(): Promise<void> {
    task = 'download'
    change({ isStartedDownload: true })
    current.value = 'Cancel'
    const isGoingOn = () => task === 'download'
    try {
      const fonts = [...FontLoader.getBookFontNames(), 'Amiri']
      await FontLoader.downloadFonts(fonts).catch((error) => logger.warn(`font loading error: ${error}`))
      const missing = await listMissingAssets()
      if (!isGoingOn()) return
      assetsInQueue = missing
      await Promise.all(missing.map((name) => AssetsManager.downloadAsset(bookId, name)))
      if (isGoingOn()) await runPostAction()
    } catch (error) {
      task = undefined
      await handleFailure(error)
    }
    if (isGoingOn()) task = undefined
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
    task = 'update'
    isUpdateBroken = false
    change({ isStartedDownload: true })
    progress.value = 0
    current.value = 'Cancel'
    const running = updates.get(bookId)
    const arrival = running ?? AssetsManager.updatePublication(bookId)
    updates.set(bookId, arrival)
    try {
      await arrival
      await runPostAction()
      view.value = await readView()
      showRemoval()
      if (!running) tell({ type: DownloaderEvents.UPDATED, data: { bookId } })
    } catch (error) {
      const isWithdrawn = typeOf(error) === ErrorTypes.CLEAR_QUEUE
      current.value = isWithdrawn ? 'Update' : 'DownloadingPaused'
      isUpdateBroken = !isWithdrawn
      if (isUpdateBroken)
        logger.error(`Get error on update download book id ${bookId} error ${describe(error)}`)
    }
    updates.delete(bookId)
    change({ isStartedDownload: false })
    task = undefined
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
    DownloadingPaused: () => (isUpdateBroken ? update() : downloadPublication()),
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
    if (!isInitialised) void initDownloader()
    else if (isUpdateBroken && !task) void update()
    else if (isRemoval(current.value)) void lookForUpdate()
  })
  const unsubscribe = store.subscribeAction({
    after({ type, payload }) {
      if (type === 'PublicationStore/initBookAssets' && Object(payload).forced) void initDownloader()
    },
  })
  onBeforeUnmount(() => {
    unsubscribe()
    void AssetsManager.removeDownloadListener(bookId, listenerId)
  })

  return {
    progress,
    current,
    hasFailed,
    view: computed(() => view.value),
    press: () => actions[current.value](),
  }
}
