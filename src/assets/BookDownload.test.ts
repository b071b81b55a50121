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

async function run(
  known: Partial<PublicationTrackingItemView>,
  failure?: object,
  { isViewMode = false, isStoreUsable = true } = {},
) {
  const calls: string[] = []
  const note = (name: string) => async () => void calls.push(name)
  const store = createStoreForTest({
    ContextStore: { getters: { isViewMode: () => isViewMode } },
    LibraryStore: {
      getters: {
        getPublicationById: () => () => ({ isContentDownloaded: false, isAudioDownloaded: false }) as never,
      },
      actions: { updatePublicationSource: note('record') },
    },
    ManagePopupStore: { actions: { openErrorToaster: note('message') } },
  })
  vi.spyOn(AssetsManager, 'getPublicationTrackingItemView').mockResolvedValue({ ...view, ...known })
  vi.spyOn(AssetsManager, 'isAvailable').mockResolvedValue(isStoreUsable)
  vi.spyOn(AssetsManager, 'isAssetDownloaded').mockImplementation(async (_id, type) => type === 'cover')
  vi.spyOn(AssetsManager, 'downloadAsset').mockImplementation(async (_id, type) => {
    calls.push(type)
    if (failure) throw failure
  })
  vi.spyOn(AssetsManager, 'cancelDownload').mockImplementation(note('cancel'))
  vi.spyOn(AssetsManager, 'removeAssets').mockImplementation(async (_id, types) => {
    calls.push(...types.map((type) => `-${type}`))
  })
  await BookDownload.autoDownloadBook('b', store).catch(() => calls.push('failed'))
  return calls
}

const text = ['content', 'image', 'alignment']

test.each([
  ['a new book: its text, never its sound', {}, undefined, [...text, 'record']],
  ['a book that is there', { isContentDownloaded: true }, undefined, ['record']],
  ['an update that waits', { outdatedData: 1 }, undefined, []],
  ['a full device', {}, { code: 22 }, [...text, '-content', '-image', '-alignment', 'record']],
  [
    'a map without a name for a file',
    {},
    { type: ErrorTypes.INVALID_ASSET_VERSION_FILE },
    [...text, 'cancel', 'message', 'record'],
  ],
  ['no network', {}, { type: ErrorTypes.NETWORK_ERROR }, [...text, 'failed']],
])('%s', async (_, known, failure, calls) => expect(await run(known, failure)).toEqual(calls))

test.each([
  ['a preview', { isViewMode: true }],
  ['a browser that keeps no files', { isStoreUsable: false }],
])('%s fetches nothing', async (_, world) => expect(await run({}, undefined, world)).toEqual([]))

test('what goes on after a start gets its mark in the catalogue', async () => {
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
  vi.spyOn(AssetsManager, 'resumeDownloadIfNeeded').mockImplementation(async (tellEnd) => {
    for (const id of ['a dictionary', 'b']) tellEnd?.(id)
  })
  await BookDownload.resumeDownloads(store)
  await expect.poll(() => updated).toEqual(['b'])
})
