import { beforeEach, expect, test, vi } from 'vitest'
import { getTestServer } from '../../sample/server/testing/getTestServer'
import { AssetsManager } from '@/assets/AssetsManager'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { AssetTypes } from '@/core/constants/files/AssetTypes'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const book = 'the-tall-chair'
const { FS, REMOTE, SD_CARD } = AssetSources
/** No earlier test reads this book, so the browser has not cached its files yet. */
const uncachedBook = 'the-weather-library'
const firstBytes = { start: 0, end: 10 }
const server = getTestServer()

const initAssets = (
  assetStretagy: (typeof AssetStrategy)[keyof typeof AssetStrategy] = AssetStrategy.OFFLINE_SOURCE,
) => AssetsManager.init({ downloadUrl: `${location.origin}/server/`, assetStretagy }, 'run-7')

/** Returns the URLs that the server has received since the last call. */
const consumeRequestedUrls = async (): Promise<string[]> =>
  (await server.call('consumeRequests')).map(({ url }) => url)

beforeEach(async () => {
  await server.startNewBackEnd()
  expect(await initAssets()).toEqual({ errors: [] })
  await FilesHandling.removeAll(FS)
})

test.each(Object.values(AssetStrategy))(
  'all files of a publication can be read from the server with the strategy "%s"',
  async (strategy) => {
    await initAssets(strategy)
    const [meta, index, alignmentIndex, pauses] = await Promise.all([
      AssetsManager.readBookMetaFile(book),
      AssetsManager.readContentIndexes(book),
      AssetsManager.readAlignmentIndex(book),
      AssetsManager.readerPauseMapFile(book),
    ])
    const requestedUrls = await consumeRequestedUrls()
    expect(requestedUrls.filter((url) => url.includes('publication.json'))).toHaveLength(1)
    expect(requestedUrls.every((url) => url.endsWith('RunId=run-7'))).toBe(true)
    expect(meta.slug).toBe(book)
    expect(Object.keys(pauses)).not.toEqual([])

    const { start: from = 0, offset = 0 } = Object.values(index)[5] ?? {}
    const text = await AssetsManager.bookContentByChunk(book, { start: from, end: from + offset })
    expect(new TextDecoder().decode(text)).toMatch(/^<[^>]+id="para_6".*>$/s)
    const [{ id = '', offset: [first, length] = [0, 0] } = {}] = alignmentIndex
    const times = await AssetsManager.bookAlignmentByChunk(book, { start: first, end: first + length })
    expect(times.byteLength).toBe(length)
    expect((await AssetsManager.readAudioFile(book, id)).size).toBeGreaterThan(1000)
    expect(await AssetsManager.getAssetSource(book, AssetTypes.AUDIO)).toBe(REMOTE)
  },
)

test('the browser can load a cover from its URL', async () => {
  const cover = await AssetsManager.getCoverPath(book, CoverSizes.SMALL)
  expect(cover).toMatch(/\/server\/files\/the-tall-chair\/\w+\.webp$/)
  const name = await AssetsManager.getRealFileName(book, 'cover_96x126.png')
  expect(name).toBe('')
  const covers = { 'cover_96x126.webp': cover.split('/').at(-1) ?? '' }
  expect(await AssetsManager.buildBookCoverPath(book, covers, CoverSizes.SMALL, REMOTE)).toBe(cover)
  expect(await AssetsManager.buildBookCoverPath(book, undefined, CoverSizes.SMALL, REMOTE)).toBe('')
  expect((await fetch(cover)).ok).toBe(true)
})

test('a byte range is read correctly from a server that ignores the Range header', async () => {
  const range = { start: 300, end: 340 }
  const part = await AssetsManager.bookContentByChunk(book, range)
  expect(part.byteLength).toBe(40)
  await server.call('intercept', { url: '/chunked/', ignoreRange: true })
  expect(await AssetsManager.bookContentByChunk(book, range)).toEqual(part)
})

test('a read fails with a network error while offline, and succeeds when the device is online again', async () => {
  // No other test reads this book, because the browser would then have cached its files.
  const otherUncachedBook = 'a-handful-of-sand'
  await AssetsManager.initBookAssets(otherUncachedBook)
  await server.call('setReachable', { isReachable: false })
  const failure = { type: ErrorTypes.NETWORK_ERROR }
  await expect(AssetsManager.readBookMetaFile(otherUncachedBook)).rejects.toMatchObject(failure)
  await expect(AssetsManager.readBookMetaFile(otherUncachedBook)).rejects.toMatchObject(failure)
  const fileMapError = { type: ErrorTypes.READ_FILE_MAP_ERROR }
  await expect(AssetsManager.readBookMetaFile('half-a-map')).rejects.toMatchObject(fileMapError)

  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
  expect((await AssetsManager.readBookMetaFile('half-a-map')).slug).toBe('half-a-map')
  expect((await AssetsManager.readBookMetaFile(otherUncachedBook)).slug).toBe(otherUncachedBook)
})

test('the error of a failed read does not contain the run id', async () => {
  await AssetsManager.initBookAssets(uncachedBook)
  await server.call('intercept', { url: '/files/', response: { status: 500 } })
  const failure: unknown = await AssetsManager.readBookMetaFile(uncachedBook).catch((error: unknown) => error)
  OnlineStatusMonitor.setOnline()
  expect(`${failure}`).toContain(`/server/files/${uncachedBook}/`)
  expect(`${failure} ${JSON.stringify(failure)}`).not.toContain('run-7')
})

/** Stores the file map of the book with this version, and its "meta.json", but none of its other files. */
async function storeLocally(version: string): Promise<void> {
  const url = `${location.origin}/server/files/${book}/publication.json`
  const fileMap = { ...(await (await fetch(url)).json()), version }
  await FilesHandling.writeFile({ path: `${book}/publication.json`, source: FS }, fileMap)
  const files = [fileMap.map['meta.json']]
  await FilesHandling.writeFile({ path: `${book}/libraryManifest.json`, source: FS }, { files })
  await FilesHandling.writeFile({ path: `${book}/${files[0]}`, source: FS }, { slug: 'mine' })
}

test('files that are missing on the device are read from the server', async () => {
  await storeLocally('1')
  await consumeRequestedUrls()
  expect(await AssetsManager.readBookMetaFile(book)).toEqual({ slug: 'mine' })
  // The text on the device is incomplete, so the file map of the server is used.
  expect(await consumeRequestedUrls()).toEqual([expect.stringContaining('publication.json')])
  expect((await AssetsManager.readContentIndexes(book))['para_1']).toBeDefined()
  expect(await AssetsManager.getPublicationTrackingItemView(book)).toMatchObject({
    isContentDownloaded: false,
    hasAudio: true,
    outdatedData: 0,
  })
})

test('a book can be opened even if its file map on the device has no version', async () => {
  await storeLocally('')
  expect((await AssetsManager.readContentIndexes(book))['para_1']).toBeDefined()
  await AssetsManager.initBookAssets(book, true)
  expect((await AssetsManager.readContentIndexes(book))['para_1']).toBeDefined()
})

test('a file that is read while two file maps are loading is found with the newer one', async () => {
  await server.call('intercept', { url: 'publication.json', times: 1, hold: true })
  const pendingRead = AssetsManager.readBookMetaFile(book)
  await expect.poll(consumeRequestedUrls).not.toEqual([])
  await AssetsManager.initBookAssets(book, true).then(() => server.call('stopIntercepting'))
  expect((await pendingRead).slug).toBe(book)
})

test('narration data is requested again if its prefetch has failed', async () => {
  // No other test reads this book, because the browser would then have cached its files.
  const otherUncachedBook = 'the-night-baker'
  const fileName = await AssetsManager.getRealFileName(otherUncachedBook, 'offsetMap.json')
  await server.call('intercept', { url: fileName, times: 1, response: { status: 500 } })
  await expect(AssetsManager.prefetchFirstFiles(otherUncachedBook, true)).rejects.toThrow()
  OnlineStatusMonitor.setOnline()
  expect(await AssetsManager.readAlignmentIndex(otherUncachedBook)).not.toEqual([])
})

test.each([
  { name: 'pauseAfter.json', status: 404, read: () => AssetsManager.readerPauseMapFile(uncachedBook) },
  { name: 'offsetMap.json', status: 403, read: () => AssetsManager.readAlignmentIndex(uncachedBook) },
  {
    name: 'alignment.dat',
    status: 404,
    read: () => AssetsManager.bookAlignmentByChunk(uncachedBook, firstBytes),
  },
  { name: 'para_2.m4a', status: 403, read: () => AssetsManager.readAudioFile(uncachedBook, 'para_2') },
  {
    name: 'para_3.m4a',
    status: 410,
    read: () => AssetsManager.downloadAsset(uncachedBook, AssetTypes.AUDIO),
  },
])('status $status for $name does not count as a lost connection', async ({ name, status, read }) => {
  const fileName = await AssetsManager.getRealFileName(uncachedBook, name)
  await server.call('intercept', { url: fileName, response: { status } })
  await expect(read()).rejects.toMatchObject({ type: ErrorTypes.UNSUPPORTED_REST_REQUEST })
})

test('only the first check for updates uses the file map that was requested when the book was opened', async () => {
  const countFileMapRequests = async () =>
    (await consumeRequestedUrls()).filter((name) => name.includes('publication.json')).length
  await AssetsManager.prefetchFirstFiles(book, true)
  await AssetsManager.initBookAssets(book, true)
  expect(await countFileMapRequests()).toBe(1)
  await AssetsManager.initBookAssets(book, true)
  expect(await countFileMapRequests()).toBe(1)
  await AssetsManager.prefetchFirstFiles(book, true)
  expect(await countFileMapRequests()).toBe(1)
})

test('a downloaded book can be read while a newer version is requested from the server', async () => {
  const id = 'half-a-map'
  await AssetsManager.downloadPublication(id)
  await AssetsManager.destroyPublicationAssetState(id)
  await AssetsManager.initBookAssets(id)
  await server.call('intercept', { url: 'publication.json', hold: true })
  const onChecked = vi.fn()
  const check = AssetsManager.initBookAssets(id, true).then(onChecked)
  expect(await AssetsManager.readFile(id, 'content.html')).toContain('para_2')
  expect(onChecked).not.toHaveBeenCalled()
  await server.call('stopIntercepting')
  await check
})

test('a library file can be read from the device, but not from an SD card', async () => {
  await AssetsManager.writeFile('indexSummary.json', { a: 1 }, FS)
  expect(await AssetsManager.readLibraryFile('indexSummary.json', FS)).toEqual({ a: 1 })
  await expect(AssetsManager.readLibraryFile('x.json', SD_CARD)).rejects.toThrow(
    'unsuported accessType: sdCard',
  )
})
