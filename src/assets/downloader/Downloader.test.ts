import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { reactive } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import Downloader from '@/assets/downloader/Downloader.vue'
import {
  AssetChangeEvents,
  type AssetChangeListener,
  type AssetChangePayload,
} from '@/assets/downloads/AssetChangeEvents'
import { FontLoader } from '@/assets/fonts/FontLoader'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { mountForTest } from '@/layouts/mountForTest'

const emptyView: PublicationTrackingItemView = {
  id: 'book',
  isContentDownloaded: false,
  isAudioDownloaded: false,
  isAudioOnSDCard: false,
  outdatedData: 0,
  isStartedDownload: false,
  progress: 0,
  totalFiles: 10,
  hasAudio: true,
}
const textView = { ...emptyView, isContentDownloaded: true, progress: 4 }
const completeView = { ...textView, isAudioDownloaded: true, progress: 10 }

const openErrorToaster = vi.fn(async () => undefined)
const context = reactive({ isOnline: true, retryRound: 1, isGuest: false })
/** The state of the files on the device, which the component loads. */
let view: PublicationTrackingItemView
/** The listener for changes to these files that the component has registered. */
let listener: AssetChangeListener

/** Returns a list to which the types of the component's events are added. */
async function mount(state: PublicationTrackingItemView): Promise<string[]> {
  view = state
  const store = createStoreForTest({
    ContextStore: {
      getters: {
        isOnline: () => context.isOnline,
        getRetryRound: () => (context.isOnline ? context.retryRound : 0),
      },
    },
    UserStore: { getters: { isGuestUser: () => context.isGuest } },
    ManagePopupStore: { actions: { openErrorToaster } },
  })
  const eventTypes: string[] = []
  const onDownloaderEvent = ({ type }: { type: string }) => eventTypes.push(type)
  await mountForTest(Downloader, { store, props: { bookId: 'book', onDownloaderEvent } })
  await expect.poll(() => eventTypes).toContain('init')
  return eventTypes
}

const sendChange = (event: Parameters<AssetChangeListener>[1], payload: AssetChangePayload = {}) =>
  listener({ totalFiles: 10, ...payload }, event)
const button = (name: string) => page.getByRole('button', { name })

beforeEach(() => {
  Object.assign(context, { isOnline: true, retryRound: 1, isGuest: false })
  openErrorToaster.mockClear()
  vi.spyOn(FontLoader, 'downloadFonts').mockResolvedValue([])
  vi.spyOn(AssetsManager, 'getPublicationTrackingItemView').mockImplementation(async () => ({ ...view }))
  vi.spyOn(AssetsManager, 'addChangeListener').mockImplementation(async (_id, added) => {
    listener = added
  })
  vi.spyOn(AssetsManager, 'removeDownloadListener').mockResolvedValue()
  vi.spyOn(AssetsManager, 'fileTransportAvailable').mockResolvedValue(true)
  vi.spyOn(AssetsManager, 'isAssetDownloaded').mockResolvedValue(false)
})
afterEach(() => vi.restoreAllMocks())

test.each([
  ['Save for offline', 'nothing', emptyView, false],
  ['Save for offline', 'only the text', textView, false],
  ['Remove', 'a complete book with audio', completeView, true],
  [
    'Remove',
    'a complete book without audio',
    { ...completeView, hasAudio: false, isAudioDownloaded: false },
    true,
  ],
  ['Update', 'an old version', { ...completeView, outdatedData: 3 }, false],
])('the button offers "%s" if %s is on the device', async (label, _title, state, isPossibleOffline) => {
  await mount(state)
  await expect.element(button(label)).not.toHaveAttribute('aria-disabled')
  context.isOnline = false
  await expect.poll(() => button(label).element().ariaDisabled !== 'true').toBe(isPossibleOffline)
})

test('a double click on "Save for offline" downloads the missing files once', async () => {
  const download = PromiseUtils.createDeferred()
  vi.mocked(AssetsManager.isAssetDownloaded).mockImplementation(async (_id, type) => type !== 'audio')
  const downloadAsset = vi.spyOn(AssetsManager, 'downloadAsset').mockReturnValue(download.promise)
  const eventTypes = await mount(textView)
  await button('Save for offline').dblClick()
  sendChange(AssetChangeEvents.DOWNLOAD, { progress: 7 })
  await expect.element(button('Cancel').getByRole('progressbar')).toHaveAttribute('aria-valuenow', '70')
  expect(downloadAsset.mock.calls).toEqual([['book', 'audio']])

  view = completeView
  sendChange(AssetChangeEvents.DOWNLOAD, { progress: 10 })
  download.resolve()
  await expect.element(button('Remove')).toBeVisible()
  expect(eventTypes).toEqual(['init', 'downloaded'])
})

test('a download does not start if the user cancels it while the button looks for missing files', async () => {
  const search = PromiseUtils.createDeferred<boolean>()
  const isAssetDownloaded = vi.mocked(AssetsManager.isAssetDownloaded).mockReturnValue(search.promise)
  const downloadAsset = vi.spyOn(AssetsManager, 'downloadAsset').mockResolvedValue()
  await mount(emptyView)
  await button('Save for offline').click()
  await expect.poll(() => isAssetDownloaded.mock.calls.length).toBe(1)
  await button('Cancel').click()
  await expect.element(button('Save for offline')).toBeVisible()
  search.resolve(false)
  await expect.poll(() => isAssetDownloaded.mock.calls.length).toBe(5)
  expect(downloadAsset).not.toHaveBeenCalled()
})

test('audio that was removed can be downloaded again', async () => {
  vi.spyOn(AssetsManager, 'removeAssets').mockImplementation(async () => {
    view = textView
    sendChange(AssetChangeEvents.ASSETS_REMOVED)
  })
  const eventTypes = await mount(completeView)
  await button('Remove').click()
  await expect.poll(() => eventTypes).toContain('deleted')
  await expect.element(button('Save for offline')).toBeVisible()
})

test('"Save for offline" also downloads the audio if the text is already being downloaded automatically', async () => {
  const downloadAsset = vi.spyOn(AssetsManager, 'downloadAsset').mockReturnValue(new Promise(() => undefined))
  await mount(emptyView)
  sendChange(AssetChangeEvents.DOWNLOAD, { progress: 1 })
  sendChange(AssetChangeEvents.DOWNLOAD, { progress: 2 })
  await button('Save for offline').click()
  await expect.element(button('Cancel')).toBeVisible()
  await expect.poll(() => downloadAsset.mock.calls).toContainEqual(['book', 'audio'])
})

test('after "Cancel", "Save for offline" is only offered again when the files have been deleted', async () => {
  const removal = PromiseUtils.createDeferred()
  const downloadAsset = vi.spyOn(AssetsManager, 'downloadAsset').mockReturnValue(new Promise(() => undefined))
  const cancelAsset = vi
    .spyOn(AssetsManager, 'cancelDownloadingAsset')
    .mockImplementation(() => removal.promise)
  await mount(emptyView)
  await button('Save for offline').click()
  await expect.poll(() => downloadAsset).toHaveBeenCalled()
  sendChange(AssetChangeEvents.DOWNLOAD, { progress: 7 })
  await button('Cancel').click()
  await expect.poll(() => cancelAsset).toHaveBeenCalled()
  sendChange(AssetChangeEvents.ASSET_CANCELED)
  await expect.element(button('Cancel').getByRole('progressbar')).toHaveAttribute('aria-valuenow', '0')
  removal.resolve()
  await expect.element(button('Save for offline')).toBeVisible()
})

test.each([
  ['a lost connection pauses the download', new Error('Failed to fetch'), 'Paused', undefined],
  [
    'a full device cancels the download and shows a message',
    Object.assign(new Error('full'), { code: 22 }),
    'Save for offline',
    'Insufficient browser memory',
  ],
])('%s', async (_title, failure, label, message) => {
  vi.spyOn(AssetsManager, 'downloadAsset').mockRejectedValue(failure)
  const cancelAsset = vi.spyOn(AssetsManager, 'cancelDownloadingAsset').mockResolvedValue()
  await mount(emptyView)
  await button('Save for offline').click()
  await expect.poll(() => openErrorToaster.mock.lastCall?.at(1)).toEqual(message && { text: message })
  await expect.element(button(label)).toBeVisible()
  expect(cancelAsset).toHaveBeenCalledTimes(message ? 5 : 0)
})

test('an update can be cancelled, and after a failure, it continues when the device is online again or when failed requests are repeated', async () => {
  let update = PromiseUtils.createDeferred<never>()
  const updatePublication = vi
    .spyOn(AssetsManager, 'updatePublication')
    .mockImplementation(() => update.promise)
  vi.spyOn(AssetsManager, 'cancelUpdate').mockImplementation(async () => {
    update.reject({ type: ErrorTypes.CLEAR_QUEUE })
  })
  const removeFiles = vi.spyOn(AssetsManager, 'cancelDownloadingAsset')
  await mount({ ...completeView, outdatedData: 3 })
  await button('Update').click()
  await button('Cancel').click()
  await expect.element(button('Update')).toBeVisible()
  expect(removeFiles).not.toHaveBeenCalled()

  update = PromiseUtils.createDeferred<never>()
  await button('Update').click()
  context.isOnline = false
  update.reject(new Error('Failed to fetch'))
  await expect.element(button('Paused')).toBeVisible()
  context.isOnline = true
  await expect.poll(() => updatePublication.mock.calls.length).toBe(3)
  await expect.element(button('Paused')).toBeVisible()
  context.retryRound += 1
  await expect.poll(() => updatePublication.mock.calls.length).toBe(4)
})

test('for a book that was opened offline, "Update" is offered when the device is online again', async () => {
  context.isOnline = false
  await mount(completeView)
  vi.spyOn(AssetsManager, 'initBookAssets').mockImplementation(async () => {
    view = { ...completeView, outdatedData: 3 }
  })
  context.isOnline = true
  await expect.element(button('Update')).toBeVisible()
})

test('a download button that has been removed no longer listens to changes of the files', async () => {
  const listenerIds = new Set<string>()
  vi.mocked(AssetsManager.addChangeListener).mockImplementation(async (_id, _listener, listenerId) => {
    listenerIds.add(listenerId)
  })
  vi.mocked(AssetsManager.removeDownloadListener).mockImplementation(async (_id, listenerId) => {
    listenerIds.delete(listenerId)
  })
  const store = createStoreForTest({})
  const { unmount } = await mountForTest(Downloader, { store, props: { bookId: 'book' } })
  await expect.poll(() => listenerIds.size).toBe(1)
  unmount()
  expect(listenerIds.size).toBe(0)
})
