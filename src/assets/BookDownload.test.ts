import { afterEach, expect, test, vi } from 'vitest'
import { AssetsManager } from '@/assets/AssetsManager'
import { BookDownload } from '@/assets/BookDownload'
import type { PublicationTrackingItemView } from '@/assets/publication/PublicationTrackingItemView'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { createStoreForTest } from '@/core/createStoreForTest'

const view: PublicationTrackingItemView = {
  id: 'b',
  isContentDownloaded: false,
  isAudioDownloaded: false,
  isAudioOnSDCard: false,
  outdatedData: 0,
  isStartedDownload: false,
  progress: 0,
  totalFiles: 9,
  hasAudio: true,
}

afterEach(() => vi.restoreAllMocks())

/** Returns what `autoDownloadBook` does, for example "content" for a download and "-content" for a removal. */
async function recordAutoDownload(
  storedView: Partial<PublicationTrackingItemView>,
  failure?: object,
  { isViewMode = false, canStoreFiles = true } = {},
) {
  const calls: string[] = []
  const recordCall = (name: string) => async () => void calls.push(name)
  const store = createStoreForTest({
    ContextStore: { getters: { isViewMode: () => isViewMode } },
    LibraryStore: {
      getters: {
        getPublicationById: () => () => ({ isContentDownloaded: false, isAudioDownloaded: false }) as never,
      },
      actions: { updatePublicationSource: recordCall('update catalogue') },
    },
    ManagePopupStore: { actions: { openErrorToaster: recordCall('show message') } },
  })
  vi.spyOn(AssetsManager, 'getPublicationTrackingItemView').mockResolvedValue({ ...view, ...storedView })
  vi.spyOn(AssetsManager, 'isAvailable').mockResolvedValue(canStoreFiles)
  vi.spyOn(AssetsManager, 'isAssetDownloaded').mockImplementation(async (_id, type) => type === 'cover')
  vi.spyOn(AssetsManager, 'downloadAsset').mockImplementation(async (_id, type) => {
    calls.push(type)
    if (failure) throw failure
  })
  vi.spyOn(AssetsManager, 'cancelDownload').mockImplementation(recordCall('cancel download'))
  vi.spyOn(AssetsManager, 'removeAssets').mockImplementation(async (_id, types) => {
    calls.push(...types.map((type) => `-${type}`))
  })
  await BookDownload.autoDownloadBook('b', store).catch(() => calls.push('failed'))
  return calls
}

const text = ['content', 'image', 'alignment']

test.each([
  ['downloads the text of a new book, but not its audio', {}, undefined, [...text, 'update catalogue']],
  [
    'only updates the catalogue if the text is on the device',
    { isContentDownloaded: true },
    undefined,
    ['update catalogue'],
  ],
  ['does nothing if an update is available', { outdatedData: 1 }, undefined, []],
  [
    'removes the text again if the device is full',
    {},
    { code: 22 },
    [...text, '-content', '-image', '-alignment', 'update catalogue'],
  ],
  [
    'cancels the download and shows a message if the file map is incomplete',
    {},
    { type: ErrorTypes.INVALID_ASSET_VERSION_FILE },
    [...text, 'cancel download', 'show message', 'update catalogue'],
  ],
  ['fails without a connection', {}, { type: ErrorTypes.NETWORK_ERROR }, [...text, 'failed']],
])('autoDownloadBook %s', async (_title, storedView, failure, calls) =>
  expect(await recordAutoDownload(storedView, failure)).toEqual(calls),
)

test.each([
  ['in a preview', { isViewMode: true }],
  ['in a browser that cannot store files', { canStoreFiles: false }],
])('autoDownloadBook downloads nothing %s', async (_title, conditions) =>
  expect(await recordAutoDownload({}, undefined, conditions)).toEqual([]),
)

test('the catalogue is updated when a resumed download has ended', async () => {
  const updated: string[] = []
  const store = createStoreForTest({
    LibraryStore: {
      getters: { getPublicationById: () => (id: string) => (id === 'b' ? {} : undefined) as never },
      actions: {
        initState: async () => null,
        updatePublicationSource: async (_store, { bookId }: { bookId: string }) => void updated.push(bookId),
      },
    },
  })
  vi.spyOn(AssetsManager, 'resumeDownloadIfNeeded').mockImplementation(async (onPublicationSettled) => {
    for (const id of ['a dictionary', 'b']) onPublicationSettled?.(id)
  })
  await BookDownload.resumeDownloads(store)
  await expect.poll(() => updated).toEqual(['b'])
})
