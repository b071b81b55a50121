import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { testServer } from '../../../sample/server/testing/testServer'
import { AssetsManager } from '@/assets/AssetsManager'
import {
  type AssetChangeEvent,
  AssetChangeEvents,
  type AssetChangePayload,
} from '@/assets/downloads/AssetChangeEvents'
import { DownloadQueue } from '@/assets/downloads/DownloadQueue'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { findCoverExtension } from '@/assets/findCoverExtension'
import { LocalAssetReader } from '@/assets/reading/LocalAssetReader'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { type AssetType, AssetTypes } from '@/core/constants/files/AssetTypes'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { fileSystem } from '@/platform/fileSystem'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { serviceWorker } from '@/platform/serviceWorker'

const { FS } = AssetSources
const { AUDIO, CONTENT, COVER, IMAGE, ALIGNMENT } = AssetTypes
const text = [CONTENT, COVER, IMAGE, ALIGNMENT]
const server = testServer()

/** As after a start of the application: nothing is remembered but what lies on the device. */
const start = () =>
  AssetsManager.init({
    downloadUrl: `${location.origin}/server/`,
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
  })

/** The browser keeps files by their address: each test has a book of its own. */
let id = ''
const publish = (changed: number[] = []) => server.call('addBook', { id, words: 1500, chapters: 3, changed })

const takeFiles = async (): Promise<string[]> =>
  (await server.call('takeRequests'))
    .map(({ address }) => address)
    .filter((address) => address.includes(`/${id}/`) && !address.includes('publication.json'))

const goOffline = () => server.call('setReachable', { isReachable: false })

async function goOnline(): Promise<void> {
  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
}

const listFolder = () => fileSystem.list(`publications/${id}`).catch(() => [])

async function readParagraph(number: number): Promise<string> {
  const { start = 0, offset = 0 } = (await AssetsManager.readContentIndexes(id))[`para_${number}`] ?? {}
  const markup = await AssetsManager.bookContentByChunk(id, { start, end: start + offset })
  const { body } = new DOMParser().parseFromString(new TextDecoder().decode(markup), 'text/html')
  return body.textContent
}

async function follow(): Promise<[AssetChangeEvent, AssetChangePayload][]> {
  const events: [AssetChangeEvent, AssetChangePayload][] = []
  await AssetsManager.addChangeListener(id, (payload, event) => events.push([event, payload]), 'test')
  return events
}

beforeEach(async () => {
  await server.freshServer()
  await start()
  await FilesHandling.removeAll(FS)
  DownloadQueue.keep(() => false)
  id = `book-${crypto.randomUUID()}`
  await publish()
})
afterEach(async () => {
  vi.restoreAllMocks()
  await goOnline()
})

test('a saved book is whole without a network, and its last event comes when all is written', async () => {
  const events = await follow()
  const paragraph = await readParagraph(2)
  const isMapThere: Promise<boolean>[] = []
  await AssetsManager.addChangeListener(
    id,
    ({ progress, totalFiles }, event) => {
      if (event !== AssetChangeEvents.DOWNLOAD || progress !== totalFiles) return
      isMapThere.push(FilesHandling.isExist({ path: `${id}/publication.json`, source: FS }))
    },
    'map',
  )
  await AssetsManager.downloadPublication(id)
  expect(await Promise.all(isMapThere)).toContain(true)
  expect(await Promise.all(isMapThere)).not.toContain(false)
  expect(events.filter(([event]) => event === AssetChangeEvents.ASSET_DOWNLOADED)).toHaveLength(5)
  expect(DownloadQueue.getQueue()).toEqual([])

  await goOffline()
  await start()
  expect(await readParagraph(2)).toBe(paragraph)
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBeGreaterThan(1000)
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({
    isContentDownloaded: true,
    isAudioDownloaded: true,
  })
})

test('a download that breaks off says so once, goes on later, and asks for no stored file again', async () => {
  const events = await follow()
  let stored = 0
  await AssetsManager.addChangeListener(
    id,
    (_payload, event) => {
      if (event === AssetChangeEvents.DOWNLOAD && ++stored === 5) void goOffline()
    },
    'cut',
  )
  const types: AssetType[] = [...text, AUDIO]
  const results = await Promise.allSettled(types.map((type) => AssetsManager.downloadAsset(id, type)))
  expect(results.some(({ status }) => status === 'rejected')).toBe(true)
  expect(events.filter(([event]) => event === AssetChangeEvents.ERROR)).toHaveLength(1)
  const kept = new Set((await listFolder()).map(({ name }) => name))
  expect(kept.size).toBeGreaterThan(5)

  await AssetsManager.removeDownloadListener(id, 'cut')
  await goOnline()
  await start()
  await takeFiles()
  await AssetsManager.resumeDownloadIfNeeded()
  const asked = (await takeFiles()).map((address) => address.split('/').at(-1)?.split('?')[0] ?? '')
  expect(asked.filter((name) => kept.has(name))).toEqual([])
  expect(new Set(asked).size).toBe(asked.length)
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({ isAudioDownloaded: true })
})

test('a file that the server has lost keeps the others of its book waiting, and no other book', async () => {
  const other = await server.call('addBook', { id: `${id}-other`, words: 300, chapters: 1 })
  const [lost] = (await AssetsManager.getMapperById(id)).getAssetsFile(AUDIO)
  const address = `${id}/${await AssetsManager.getRealFileName(id, lost ?? '')}`
  await server.call('interfere', { address, answer: { status: 400 } })
  const [first, second] = await Promise.allSettled([id, other].map(AssetsManager.downloadPublication))
  expect([first?.status, second?.status]).toEqual(['rejected', 'fulfilled'])
  expect(DownloadQueue.getQueue()).toEqual([{ publicationId: id }])
})

test('a download goes on when the network is back before the broken one has ended', async () => {
  const [held = '', lost = ''] = (await AssetsManager.getMapperById(id)).getAssetsFile(AUDIO)
  await server.call('interfere', { address: await AssetsManager.getRealFileName(id, held), hold: true })
  const address = await AssetsManager.getRealFileName(id, lost)
  await server.call('interfere', { address, answer: { status: 400 }, times: 1 })
  const { calls, settledResults } = vi.spyOn(FilesHandling, 'readFile').mock
  const isLost = () =>
    calls.some(([{ path }], call) => path.endsWith(address) && settledResults[call]?.type === 'rejected')
  const broken = AssetsManager.downloadAsset(id, AUDIO).catch(() => 'broken')
  await expect.poll(isLost).toBe(true)

  const resumed = AssetsManager.resumeDownloadIfNeeded()
  await server.call('takeBack', {})
  expect(await broken).toBe('broken')
  await resumed
  expect(DownloadQueue.getQueue()).toEqual([])
})

test('a withdrawn download leaves nothing behind', async () => {
  await server.call('interfere', { address: '.wav', delay: 100 })
  const stored = new Promise<void>((resolve) => {
    void AssetsManager.addChangeListener(id, () => resolve(), 'first')
  })
  const download = AssetsManager.downloadPublication(id)
  await stored
  await AssetsManager.cancelDownload(id)
  await download
  expect(await listFolder()).toEqual([])
  expect(DownloadQueue.getQueue()).toEqual([])
  // Without a network it still answers, and there is nothing on the device.
  await goOffline()
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({
    isContentDownloaded: false,
    progress: 0,
  })
  await goOnline()
  await AssetsManager.downloadPublication(id)
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
})

test('two tabs that save the same book fetch each file once, and both learn of the end', async () => {
  const otherTab = new LocalAssetReader(await findCoverExtension()).downloads
  const events: [AssetChangeEvent, AssetChangePayload][] = []
  await otherTab.addChangeListener(id, (payload, event) => events.push([event, payload]), 'test')
  const { totalFiles } = await AssetsManager.getPublicationTrackingItemView(id)
  await takeFiles()
  await Promise.all([AssetsManager.downloadPublication(id), otherTab.downloadPublication(id)])
  expect(events).toContainEqual([
    AssetChangeEvents.DOWNLOAD,
    expect.objectContaining({ progress: totalFiles }),
  ])
  const asked = (await takeFiles()).map((address) => address.split('?')[0])
  expect(new Set(asked).size).toBe(asked.length)
})

test('a download ends when another tab withdraws it, not when that tab forgets the wish', async () => {
  const otherTab = new LocalAssetReader(await findCoverExtension()).downloads
  const save = () => {
    const stored = new Promise<void>((resolve) => {
      void AssetsManager.addChangeListener(id, () => resolve(), 'first')
    })
    return { stored, download: AssetsManager.downloadPublication(id) }
  }
  await server.call('interfere', { address: '.m4a', delay: 100 })
  const withdrawn = save()
  await withdrawn.stored
  await otherTab.removePublication(id)
  await withdrawn.download
  await expect.poll(listFolder).toEqual([])

  const kept = save()
  await kept.stored
  DownloadQueue.keep(() => false)
  await kept.download
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
})

test('an update fetches only what is new, and until it is whole the old version is read', async () => {
  await AssetsManager.downloadPublication(id)
  const files = (await listFolder()).length
  await publish([2])
  await AssetsManager.initBookAssets(id, true)
  expect((await AssetsManager.getPublicationTrackingItemView(id)).outdatedData).toBeGreaterThan(0)

  await server.call('interfere', { address: '.html', hold: true })
  await takeFiles()
  const broken = AssetsManager.updatePublication(id)
  await expect.poll(async () => (await takeFiles()).some((address) => address.includes('.html'))).toBe(true)
  expect(await readParagraph(2)).not.toContain('Printed anew')
  await AssetsManager.cancelUpdate(id)
  await expect(broken).rejects.toMatchObject({ type: ErrorTypes.CLEAR_QUEUE })
  await server.call('takeBack', {})
  await start()
  expect(await readParagraph(2)).not.toContain('Printed anew')
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBeGreaterThan(1000)

  await AssetsManager.initBookAssets(id, true)
  await takeFiles()
  await AssetsManager.updatePublication(id)
  expect((await takeFiles()).length).toBeLessThan(8)
  expect(await readParagraph(2)).toContain('Printed anew')
  // What only the old version had goes when the text stands.
  await AssetsManager.initBookAssets(id, true)
  await expect.poll(async () => (await listFolder()).length).toBe(files)
  await goOffline()
  await start()
  expect(await readParagraph(2)).toContain('Printed anew')
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
})

test('on a full device the text that was there stays readable', async () => {
  await Promise.all(text.map((type) => AssetsManager.downloadAsset(id, type)))
  const { write } = fileSystem
  vi.spyOn(fileSystem, 'write').mockImplementation(async (path, data) => {
    if (data.size > 20_000) throw Object.assign(new Error('full'), { code: 22 })
    return write(path, data)
  })
  await expect(AssetsManager.downloadAsset(id, AUDIO)).rejects.toMatchObject({ code: 22 })
  await AssetsManager.cancelDownloadingAsset(id, AUDIO)
  expect(DownloadQueue.getQueue()).toEqual([])
  await goOffline()
  await start()
  expect((await readParagraph(2)).split(' ').length).toBeGreaterThan(5)
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({
    isContentDownloaded: true,
    isAudioDownloaded: false,
  })
})

test('a download that fills the device leaves no empty file, and goes where nothing can be written', async () => {
  const { createWritable } = FileSystemFileHandle.prototype
  let room = 4
  vi.spyOn(FileSystemFileHandle.prototype, 'createWritable').mockImplementation(async function (
    this: FileSystemFileHandle,
  ) {
    if (room-- <= 0) throw new DOMException('full', 'QuotaExceededError')
    return createWritable.call(this)
  })
  const results = await Promise.allSettled(text.map((type) => AssetsManager.downloadAsset(id, type)))
  expect(results).toContainEqual({ status: 'rejected', reason: expect.objectContaining({ code: 22 }) })
  const { directories } = await AssetsManager.checkInternalMemory(FS)
  expect(directories[id]?.size).toBeGreaterThan(0)
  const files = await Promise.all(
    (await listFolder()).map(({ name }) => fileSystem.getFile(`publications/${id}/${name}`)),
  )
  expect(files.filter(({ size }) => !size)).toEqual([])

  await AssetsManager.removeAssets(id, text)
  expect(await listFolder()).toEqual([])
  expect(DownloadQueue.getQueue()).toEqual([])
})

test('"Remove all" during a download leaves what is kept, and nothing comes back', async () => {
  const kept = await server.call('addBook', { id: `${id}-kept`, words: 300, chapters: 1 })
  await AssetsManager.downloadPublication(kept)
  const stored = new Promise<void>((resolve) => {
    void AssetsManager.addChangeListener(id, () => resolve(), 'first')
  })
  const download = AssetsManager.downloadPublication(id)
  await stored
  await AssetsManager.removeAll(FS, [kept])
  await download
  await start()
  await AssetsManager.resumeDownloadIfNeeded()
  const { directories } = await AssetsManager.checkInternalMemory(FS)
  expect(Object.keys(directories)).toEqual([kept])
  expect(await AssetsManager.isAssetDownloaded(kept, AUDIO)).toBe(true)
})

test('books that are saved while "Remove all" still runs stay whole, also one that was read before', async () => {
  await AssetsManager.downloadPublication(id)
  const saved = [`${id}-read`, `${id}-other`]
  for (const name of saved) await server.call('addBook', { id: name, words: 300, chapters: 1 })
  // Their headers are open.
  await Promise.all(saved.map((name) => AssetsManager.initBookAssets(name)))
  await AssetsManager.downloadAsset(`${id}-read`, CONTENT)
  let saving: Promise<unknown> | undefined
  const { list } = fileSystem
  vi.spyOn(fileSystem, 'list').mockImplementationOnce((path) => {
    saving = Promise.all(saved.map(AssetsManager.downloadPublication))
    return list(path)
  })
  expect(await AssetsManager.removeAll(FS, [])).toEqual(saved)
  await saving
  const { directories } = await AssetsManager.checkInternalMemory(FS)
  expect(Object.keys(directories).sort()).toEqual(saved.sort())
  for (const name of saved) expect(await AssetsManager.isAssetDownloaded(name, AUDIO)).toBe(true)
})

test.each<[string, () => Promise<{ hanging: Promise<void>; goOn: () => unknown }>]>([
  [
    'before its files are known',
    async () => {
      await server.call('interfere', { address: `${id}/publication.json`, hold: true })
      return { hanging: AssetsManager.downloadPublication(id), goOn: () => server.call('takeBack', {}) }
    },
  ],
  [
    'when all of them have come',
    async () => {
      const installed = PromiseUtils.createDeferred()
      const { calls } = vi.spyOn(serviceWorker, 'whenInstalled').mockReturnValue(installed.promise).mock
      const hanging = AssetsManager.downloadPublication(id)
      await expect.poll(() => calls.length).toBe(5)
      return { hanging, goOn: installed.resolve }
    },
  ],
])('a book whose saving hangs %s can be saved anew while "Remove all" runs', async (_, begin) => {
  const { hanging, goOn } = await begin()
  let saving: Promise<void> | undefined
  const { list } = fileSystem
  vi.spyOn(fileSystem, 'list').mockImplementationOnce(async (path) => {
    saving = AssetsManager.downloadPublication(id)
    await goOn()
    await hanging
    return list(path)
  })
  expect(await AssetsManager.removeAll(FS, [])).toEqual([id])
  await saving
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
})
