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

const nothing: PublicationTrackingItemView = {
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
const text = { ...nothing, isContentDownloaded: true, progress: 4 }
const whole = { ...text, isAudioDownloaded: true, progress: 10 }

const openErrorToaster = vi.fn(async () => undefined)
const world = reactive({ isOnline: true, isGuest: false })
/** What lies on the device, and who is told when it changes. */
let view: PublicationTrackingItemView
let listener: AssetChangeListener

async function mount(state: PublicationTrackingItemView): Promise<string[]> {
  view = state
  const store = createStoreForTest({
    ContextStore: { getters: { isOnline: () => world.isOnline } },
    UserStore: { getters: { isGuestUser: () => world.isGuest } },
    ManagePopupStore: { actions: { openErrorToaster } },
  })
  const told: string[] = []
  const onDownloaderEvent = ({ type }: { type: string }) => told.push(type)
  await mountForTest(Downloader, { store, props: { bookId: 'book', onDownloaderEvent } })
  await expect.poll(() => told).toContain('init')
  return told
}

const tell = (event: Parameters<AssetChangeListener>[1], payload: AssetChangePayload = {}) =>
  listener({ totalFiles: 10, ...payload }, event)
const button = (name: string) => page.getByRole('button', { name })

beforeEach(() => {
  Object.assign(world, { isOnline: true, isGuest: false })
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
  ['nothing', nothing, 'Save for offline', false],
  ['the text alone', text, 'Save for offline', false],
  ['a narrated book', whole, 'Remove', true],
  ['a silent book', { ...whole, hasAudio: false, isAudioDownloaded: false }, 'Remove', true],
  ['an old version', { ...whole, outdatedData: 3 }, 'Update', false],
])('with %s on the device it offers what can be done', async (_, state, label, isPossibleOffline) => {
  await mount(state)
  await expect.element(button(label)).not.toHaveAttribute('aria-disabled')
  world.isOnline = false
  await expect.poll(() => button(label).element().ariaDisabled !== 'true').toBe(isPossibleOffline)
})

test('a press, also a double one, fetches what is missing; the bar grows, and "Remove" comes when all is there', async () => {
  const download = PromiseUtils.createDeferred()
  vi.mocked(AssetsManager.isAssetDownloaded).mockImplementation(async (_id, type) => type !== 'audio')
  const downloadAsset = vi.spyOn(AssetsManager, 'downloadAsset').mockReturnValue(download.promise)
  const told = await mount(text)
  await button('Save for offline').dblClick()
  tell(AssetChangeEvents.DOWNLOAD, { progress: 7 })
  await expect.element(button('Cancel').getByRole('progressbar')).toHaveAttribute('aria-valuenow', '70')
  expect(downloadAsset.mock.calls).toEqual([['book', 'audio']])

  view = whole
  tell(AssetChangeEvents.DOWNLOAD, { progress: 10 })
  download.resolve()
  await expect.element(button('Remove')).toBeVisible()
  expect(told).toEqual(['init', 'downloaded'])
})

test('when the sound is removed, the page hears of it and it can be fetched again', async () => {
  vi.spyOn(AssetsManager, 'removeAssets').mockImplementation(async () => {
    view = text
    tell(AssetChangeEvents.ASSETS_REMOVED)
  })
  const told = await mount(whole)
  await button('Remove').click()
  await expect.poll(() => told).toContain('deleted')
  await expect.element(button('Save for offline')).toBeVisible()
})

test('while the text comes by itself a press asks for the sound, and withdraws nothing', async () => {
  const downloadAsset = vi.spyOn(AssetsManager, 'downloadAsset').mockReturnValue(new Promise(() => undefined))
  await mount(nothing)
  tell(AssetChangeEvents.DOWNLOAD, { progress: 1 })
  tell(AssetChangeEvents.DOWNLOAD, { progress: 2 })
  await button('Save for offline').click()
  await expect.element(button('Cancel')).toBeVisible()
  await expect.poll(() => downloadAsset.mock.calls).toContainEqual(['book', 'audio'])
})

test('a withdrawn book can be asked for again only when all that had come of it is gone', async () => {
  const removal = PromiseUtils.createDeferred()
  const downloadAsset = vi.spyOn(AssetsManager, 'downloadAsset').mockReturnValue(new Promise(() => undefined))
  const cancelAsset = vi
    .spyOn(AssetsManager, 'cancelDownloadingAsset')
    .mockImplementation(() => removal.promise)
  await mount(nothing)
  await button('Save for offline').click()
  await expect.poll(() => downloadAsset).toHaveBeenCalled()
  tell(AssetChangeEvents.DOWNLOAD, { progress: 7 })
  await button('Cancel').click()
  await expect.poll(() => cancelAsset).toHaveBeenCalled()
  tell(AssetChangeEvents.ASSET_CANCELED)
  await expect.element(button('Cancel').getByRole('progressbar')).toHaveAttribute('aria-valuenow', '0')
  removal.resolve()
  await expect.element(button('Save for offline')).toBeVisible()
})

test.each([
  ['a broken line', new Error('Failed to fetch'), 'Paused', undefined],
  [
    'a full device',
    Object.assign(new Error('full'), { code: 22 }),
    'Save for offline',
    'Insufficient browser memory',
  ],
])('%s ends the download', async (_, failure, label, message) => {
  vi.spyOn(AssetsManager, 'downloadAsset').mockRejectedValue(failure)
  const cancelAsset = vi.spyOn(AssetsManager, 'cancelDownloadingAsset').mockResolvedValue()
  await mount(nothing)
  await button('Save for offline').click()
  await expect.poll(() => openErrorToaster.mock.lastCall?.at(1)).toEqual(message && { text: message })
  await expect.element(button(label)).toBeVisible()
  expect(cancelAsset).toHaveBeenCalledTimes(message ? 5 : 0)
})

test('"Cancel" during an update keeps the old version, and a broken one goes on with the network', async () => {
  let update = PromiseUtils.createDeferred<never>()
  const updatePublication = vi
    .spyOn(AssetsManager, 'updatePublication')
    .mockImplementation(() => update.promise)
  vi.spyOn(AssetsManager, 'cancelUpdate').mockImplementation(async () => {
    update.reject({ type: ErrorTypes.CLEAR_QUEUE })
  })
  const removeFiles = vi.spyOn(AssetsManager, 'cancelDownloadingAsset')
  await mount({ ...whole, outdatedData: 3 })
  await button('Update').click()
  await button('Cancel').click()
  await expect.element(button('Update')).toBeVisible()
  expect(removeFiles).not.toHaveBeenCalled()

  update = PromiseUtils.createDeferred<never>()
  await button('Update').click()
  world.isOnline = false
  update.reject(new Error('Failed to fetch'))
  await expect.element(button('Paused')).toBeVisible()
  world.isOnline = true
  await expect.poll(() => updatePublication.mock.calls.length).toBe(3)
})

test('a newer version of a book that was opened without a network is offered when there is one', async () => {
  world.isOnline = false
  await mount(whole)
  vi.spyOn(AssetsManager, 'initBookAssets').mockImplementation(async () => {
    view = { ...whole, outdatedData: 3 }
  })
  world.isOnline = true
  await expect.element(button('Update')).toBeVisible()
})
