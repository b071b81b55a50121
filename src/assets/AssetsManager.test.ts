import { beforeEach, expect, test, vi } from 'vitest'
import { testServer } from '../../sample/server/testing/testServer'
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
/** The browser keeps what it has read of the others. */
const refused = 'the-weather-library'
const firstBytes = { start: 0, end: 10 }
const server = testServer()

const start = (
  assetStretagy: (typeof AssetStrategy)[keyof typeof AssetStrategy] = AssetStrategy.OFFLINE_SOURCE,
) => AssetsManager.init({ downloadUrl: `${location.origin}/server/`, assetStretagy }, 'run-7')

const takeAddresses = async (): Promise<string[]> =>
  (await server.call('takeRequests')).map(({ address }) => address)

beforeEach(async () => {
  await server.freshServer()
  expect(await start()).toEqual({ errors: [] })
  await FilesHandling.removeAll(FS)
})

test.each(Object.values(AssetStrategy))('reads a publication from the server (%s)', async (strategy) => {
  await start(strategy)
  const [meta, index, alignmentIndex, pauses] = await Promise.all([
    AssetsManager.readBookMetaFile(book),
    AssetsManager.readContentIndexes(book),
    AssetsManager.readAlignmentIndex(book),
    AssetsManager.readerPauseMapFile(book),
  ])
  const addresses = await takeAddresses()
  expect(addresses.filter((address) => address.includes('publication.json'))).toHaveLength(1)
  expect(addresses.every((address) => address.endsWith('RunId=run-7'))).toBe(true)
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
})

test('gives addresses that the page can load', async () => {
  const cover = await AssetsManager.getCoverPath(book, CoverSizes.SMALL)
  expect(cover).toMatch(/\/server\/files\/the-tall-chair\/\w+\.webp$/)
  const name = await AssetsManager.getRealFileName(book, 'cover_96x126.png')
  expect(name).toBe('')
  const covers = { 'cover_96x126.webp': cover.split('/').at(-1) ?? '' }
  expect(await AssetsManager.buildBookCoverPath(book, covers, CoverSizes.SMALL, REMOTE)).toBe(cover)
  expect(await AssetsManager.buildBookCoverPath(book, undefined, CoverSizes.SMALL, REMOTE)).toBe('')
  expect((await fetch(cover)).ok).toBe(true)
})

test('a server that ignores ranges changes nothing', async () => {
  const range = { start: 300, end: 340 }
  const part = await AssetsManager.bookContentByChunk(book, range)
  expect(part.byteLength).toBe(40)
  await server.call('interfere', { address: '/chunked/', ignoreRange: true })
  expect(await AssetsManager.bookContentByChunk(book, range)).toEqual(part)
})

test('without a connection a read fails as such, and works again afterwards', async () => {
  // The browser keeps what it has read.
  const unread = 'a-handful-of-sand'
  await AssetsManager.initBookAssets(unread)
  await server.call('setReachable', { isReachable: false })
  const failure = { type: ErrorTypes.NETWORK_ERROR }
  await expect(AssetsManager.readBookMetaFile(unread)).rejects.toMatchObject(failure)
  await expect(AssetsManager.readBookMetaFile(unread)).rejects.toMatchObject(failure)
  const unknownPlaces = { type: ErrorTypes.READ_FILE_MAP_ERROR }
  await expect(AssetsManager.readBookMetaFile('half-a-map')).rejects.toMatchObject(unknownPlaces)

  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
  expect((await AssetsManager.readBookMetaFile('half-a-map')).slug).toBe('half-a-map')
  expect((await AssetsManager.readBookMetaFile(unread)).slug).toBe(unread)
})

test('the log of a failed read holds no run id', async () => {
  const unread = 'the-weather-library'
  await AssetsManager.initBookAssets(unread)
  await server.call('interfere', { address: '/files/', answer: { status: 500 } })
  const failure: unknown = await AssetsManager.readBookMetaFile(unread).catch((error: unknown) => error)
  OnlineStatusMonitor.setOnline()
  expect(`${failure}`).toContain('/server/files/the-weather-library/')
  expect(`${failure} ${JSON.stringify(failure)}`).not.toContain('run-7')
})

async function putOnDevice(version: string): Promise<void> {
  const address = `${location.origin}/server/files/${book}/publication.json`
  const fileMap = { ...(await (await fetch(address)).json()), version }
  await FilesHandling.writeFile({ path: `${book}/publication.json`, source: FS }, fileMap)
  const files = [fileMap.map['meta.json']]
  await FilesHandling.writeFile({ path: `${book}/libraryManifest.json`, source: FS }, { files })
  await FilesHandling.writeFile({ path: `${book}/${files[0]}`, source: FS }, { slug: 'mine' })
}

test('reads from the device what lies there, and from the server what does not', async () => {
  await putOnDevice('1')
  await takeAddresses()
  expect(await AssetsManager.readBookMetaFile(book)).toEqual({ slug: 'mine' })
  // Only a whole text is read by the map on the device.
  expect(await takeAddresses()).toEqual([expect.stringContaining('publication.json')])
  expect((await AssetsManager.readContentIndexes(book))['para_1']).toBeDefined()
  expect(await AssetsManager.getPublicationTrackingItemView(book)).toMatchObject({
    isContentDownloaded: false,
    hasAudio: true,
    outdatedData: 0,
  })
})

test('a map on the device without a version does not keep the book closed', async () => {
  await putOnDevice('')
  expect((await AssetsManager.readContentIndexes(book))['para_1']).toBeDefined()
  await AssetsManager.initBookAssets(book, true)
  expect((await AssetsManager.readContentIndexes(book))['para_1']).toBeDefined()
})

test('everybody who waits gets the newest preparation', async () => {
  await server.call('interfere', { address: 'publication.json', times: 1, hold: true })
  const waiting = AssetsManager.readBookMetaFile(book)
  await expect.poll(takeAddresses).not.toEqual([])
  await AssetsManager.initBookAssets(book, true).then(() => server.call('takeBack', {}))
  expect((await waiting).slug).toBe(book)
})

test('a list of the narration that was lost on its way ahead is asked for anew', async () => {
  // The browser keeps what it has read.
  const unread = 'the-night-baker'
  const list = await AssetsManager.getRealFileName(unread, 'offsetMap.json')
  await server.call('interfere', { address: list, times: 1, answer: { status: 500 } })
  await expect(AssetsManager.readAhead(unread, true)).rejects.toThrow()
  OnlineStatusMonitor.setOnline()
  expect(await AssetsManager.readAlignmentIndex(unread)).not.toEqual([])
})

test.each([
  { name: 'pauseAfter.json', status: 404, read: () => AssetsManager.readerPauseMapFile(refused) },
  { name: 'offsetMap.json', status: 403, read: () => AssetsManager.readAlignmentIndex(refused) },
  { name: 'alignment.dat', status: 404, read: () => AssetsManager.bookAlignmentByChunk(refused, firstBytes) },
  { name: 'para_2.m4a', status: 403, read: () => AssetsManager.readAudioFile(refused, 'para_2') },
  { name: 'para_3.m4a', status: 410, read: () => AssetsManager.downloadAsset(refused, AssetTypes.AUDIO) },
])('a refused $name ($status) is no lost network', async ({ name, status, read }) => {
  const address = await AssetsManager.getRealFileName(refused, name)
  await server.call('interfere', { address, answer: { status } })
  await expect(read()).rejects.toMatchObject({ type: ErrorTypes.UNSUPPORTED_REST_REQUEST })
})

test('the look for updates that follows an opening asks nothing anew, the next opening does', async () => {
  const countMaps = async () =>
    (await takeAddresses()).filter((name) => name.includes('publication.json')).length
  await AssetsManager.readAhead(book, true)
  await AssetsManager.initBookAssets(book, true)
  expect(await countMaps()).toBe(1)
  await AssetsManager.readAhead(book, true)
  expect(await countMaps()).toBe(1)
})

test('a book on the device is read while the server is asked for a newer version', async () => {
  const id = 'half-a-map'
  await AssetsManager.downloadPublication(id)
  await AssetsManager.destroyPublicationAssetState(id)
  await AssetsManager.initBookAssets(id)
  await server.call('interfere', { address: 'publication.json', hold: true })
  const onChecked = vi.fn()
  const check = AssetsManager.initBookAssets(id, true).then(onChecked)
  expect(await AssetsManager.readFile(id, 'content.html')).toContain('para_2')
  expect(onChecked).not.toHaveBeenCalled()
  await server.call('takeBack', {})
  await check
})

test('files outside a publication are read from places of the reader only', async () => {
  await AssetsManager.writeFile('indexSummary.json', { a: 1 }, FS)
  expect(await AssetsManager.readLibraryFile('indexSummary.json', FS)).toEqual({ a: 1 })
  await expect(AssetsManager.readLibraryFile('x.json', SD_CARD)).rejects.toThrow(
    'unsuported accessType: sdCard',
  )
})
