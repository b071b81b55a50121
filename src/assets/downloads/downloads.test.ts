import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getTestServer } from '../../../sample/server/testing/getTestServer'
import { AssetsManager } from '@/assets/AssetsManager'
import {
  type AssetChangeEvent,
  AssetChangeEvents,
  type AssetChangePayload,
} from '@/assets/downloads/AssetChangeEvents'
import { DownloadQueue } from '@/assets/downloads/DownloadQueue'
import { LocalCopy } from '@/assets/downloads/LocalCopy'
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

const { FS, REMOTE } = AssetSources
const { AUDIO, CONTENT, COVER, IMAGE, ALIGNMENT } = AssetTypes
const textTypes = [CONTENT, COVER, IMAGE, ALIGNMENT]
const server = getTestServer()

/** Starts the application, or restarts it: then only the files on the device are left. */
const startApplication = () =>
  AssetsManager.init({
    downloadUrl: `${location.origin}/server/`,
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
  })

/** Each test uses a new book, because the browser caches files by their URL. */
let id = ''
const publish = (changed: number[] = []) =>
  server.call('addBook', { id, words: 1500, chapters: 3, changedParagraphs: changed })

/** Returns the URLs of the book's files that the server has received since the last call. */
const consumeRequestedFileUrls = async (): Promise<string[]> =>
  (await server.call('consumeRequests'))
    .map(({ url }) => url)
    .filter((url) => url.includes(`/${id}/`) && !url.includes('publication.json'))

const goOffline = () => server.call('setReachable', { isReachable: false })

async function goOnline(): Promise<void> {
  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
}

/** Resolves when the first file of the book has been downloaded. */
const whenFirstFileStored = () =>
  new Promise<void>((resolve) => {
    void AssetsManager.addChangeListener(id, () => resolve(), 'first')
  })

const listFolder = () => fileSystem.list(`publications/${id}`).catch(() => [])

async function readParagraph(number: number): Promise<string> {
  const { start = 0, offset = 0 } = (await AssetsManager.readContentIndexes(id))[`para_${number}`] ?? {}
  const markup = await AssetsManager.bookContentByChunk(id, { start, end: start + offset })
  const { body } = new DOMParser().parseFromString(new TextDecoder().decode(markup), 'text/html')
  return body.textContent
}

/** Returns a list to which all events of the book are added. */
async function recordEvents(): Promise<[AssetChangeEvent, AssetChangePayload][]> {
  const events: [AssetChangeEvent, AssetChangePayload][] = []
  await AssetsManager.addChangeListener(id, (payload, event) => events.push([event, payload]), 'test')
  return events
}

beforeEach(async () => {
  await server.startNewBackEnd()
  await startApplication()
  await FilesHandling.removeAll(FS)
  DownloadQueue.keepOnly(() => false)
  id = `book-${crypto.randomUUID()}`
  await publish()
})
afterEach(async () => {
  vi.restoreAllMocks()
  await goOnline()
})

test('when the last DOWNLOAD event is sent, the book can be read and played offline', async () => {
  const events = await recordEvents()
  const paragraph = await readParagraph(2)
  const isFileMapStored: Promise<boolean>[] = []
  await AssetsManager.addChangeListener(
    id,
    ({ progress, totalFiles }, event) => {
      if (event !== AssetChangeEvents.DOWNLOAD || progress !== totalFiles) return
      isFileMapStored.push(FilesHandling.isExist({ path: `${id}/publication.json`, source: FS }))
    },
    'map',
  )
  await AssetsManager.downloadPublication(id)
  expect(await Promise.all(isFileMapStored)).toContain(true)
  expect(await Promise.all(isFileMapStored)).not.toContain(false)
  expect(events.filter(([event]) => event === AssetChangeEvents.ASSET_DOWNLOADED)).toHaveLength(5)
  expect(DownloadQueue.getQueue()).toEqual([])

  await goOffline()
  await startApplication()
  expect(await readParagraph(2)).toBe(paragraph)
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBeGreaterThan(1000)
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({
    isContentDownloaded: true,
    isAudioDownloaded: true,
  })
})

test('an interrupted download continues without requesting stored files again', async () => {
  const events = await recordEvents()
  let stored = 0
  await AssetsManager.addChangeListener(
    id,
    (_payload, event) => {
      if (event === AssetChangeEvents.DOWNLOAD && ++stored === 5) void goOffline()
    },
    'cut',
  )
  const types: AssetType[] = [...textTypes, AUDIO]
  const results = await Promise.allSettled(types.map((type) => AssetsManager.downloadAsset(id, type)))
  expect(results.some(({ status }) => status === 'rejected')).toBe(true)
  expect(events.filter(([event]) => event === AssetChangeEvents.ERROR)).toHaveLength(1)
  const storedNames = new Set((await listFolder()).map(({ name }) => name))
  expect(storedNames.size).toBeGreaterThan(5)

  await AssetsManager.removeDownloadListener(id, 'cut')
  await goOnline()
  await startApplication()
  await consumeRequestedFileUrls()
  await AssetsManager.resumeDownloadIfNeeded()
  const requestedNames = (await consumeRequestedFileUrls()).map(
    (url) => url.split('/').at(-1)?.split('?')[0] ?? '',
  )
  expect(requestedNames.filter((name) => storedNames.has(name))).toEqual([])
  expect(new Set(requestedNames).size).toBe(requestedNames.length)
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({ isAudioDownloaded: true })
})

test('audio only counts as downloaded together with the text', async () => {
  const getStatus = () =>
    Promise.all([AssetsManager.isAssetDownloaded(id, AUDIO), AssetsManager.getAssetSource(id, AUDIO)])
  await AssetsManager.downloadAsset(id, AUDIO)
  expect(await getStatus()).toEqual([false, REMOTE])
  await AssetsManager.downloadPublication(id)
  expect(await getStatus()).toEqual([true, FS])
  await AssetsManager.removeAssets(id, textTypes)
  expect(await getStatus()).toEqual([false, REMOTE])
})

test('a file that is missing on the server stops the download of its book, but not of other books', async () => {
  const other = await server.call('addBook', { id: `${id}-other`, words: 300, chapters: 1 })
  const [missingFile] = (await AssetsManager.getMapperById(id)).getAssetsFile(AUDIO)
  const missingPath = `${id}/${await AssetsManager.getRealFileName(id, missingFile ?? '')}`
  await server.call('intercept', { url: missingPath, response: { status: 400 } })
  const [first, second] = await Promise.allSettled([id, other].map(AssetsManager.downloadPublication))
  expect([first?.status, second?.status]).toEqual(['rejected', 'fulfilled'])
  expect(DownloadQueue.getQueue()).toEqual([{ publicationId: id }])
})

test('a failed download can be resumed while some of its files are still being transferred', async () => {
  const [delayedFile = '', missingFile = ''] = (await AssetsManager.getMapperById(id)).getAssetsFile(AUDIO)
  await server.call('intercept', {
    url: await AssetsManager.getRealFileName(id, delayedFile),
    hold: true,
  })
  const missingName = await AssetsManager.getRealFileName(id, missingFile)
  await server.call('intercept', { url: missingName, response: { status: 400 }, times: 1 })
  const { calls, settledResults } = vi.spyOn(FilesHandling, 'readFile').mock
  const hasFailed = () =>
    calls.some(([{ path }], call) => path.endsWith(missingName) && settledResults[call]?.type === 'rejected')
  const failedDownload = AssetsManager.downloadAsset(id, AUDIO).catch(() => 'failed')
  await expect.poll(hasFailed).toBe(true)

  const resumed = AssetsManager.resumeDownloadIfNeeded()
  await server.call('stopIntercepting')
  expect(await failedDownload).toBe('failed')
  await resumed
  expect(DownloadQueue.getQueue()).toEqual([])
})

test('a cancelled download leaves no files on the device', async () => {
  await server.call('intercept', { url: '.wav', delay: 100 })
  const firstFileStored = whenFirstFileStored()
  const download = AssetsManager.downloadPublication(id)
  await firstFileStored
  await AssetsManager.cancelDownload(id)
  await download
  expect(await listFolder()).toEqual([])
  expect(DownloadQueue.getQueue()).toEqual([])
  // The state of the book can also be loaded offline.
  await goOffline()
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({
    isContentDownloaded: false,
    progress: 0,
  })
  await goOnline()
  await AssetsManager.downloadPublication(id)
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
})

test('a file that is deleted right after its download does not count as downloaded', async () => {
  const copy = new LocalCopy(id)
  copy.addFile('1.m4a', 5)
  copy.addFile('2.m4a', 5)
  await copy.removeFiles(['1.m4a'])
  await copy.reload()
  expect(copy.table.getFiles()).toEqual(['2.m4a'])
})

test('two tabs that download the same book at the same time request each file only once', async () => {
  const otherTab = new LocalAssetReader(await findCoverExtension()).downloads
  const events: [AssetChangeEvent, AssetChangePayload][] = []
  await otherTab.addChangeListener(id, (payload, event) => events.push([event, payload]), 'test')
  const { totalFiles } = await AssetsManager.getPublicationTrackingItemView(id)
  await consumeRequestedFileUrls()
  await Promise.all([AssetsManager.downloadPublication(id), otherTab.downloadPublication(id)])
  expect(events).toContainEqual([
    AssetChangeEvents.DOWNLOAD,
    expect.objectContaining({ progress: totalFiles }),
  ])
  const requestedUrls = (await consumeRequestedFileUrls()).map((url) => url.split('?')[0])
  expect(new Set(requestedUrls).size).toBe(requestedUrls.length)
})

test('a download ends when another tab cancels it, but not when it disappears from the stored queue', async () => {
  const otherTab = new LocalAssetReader(await findCoverExtension()).downloads
  const startDownload = () => ({
    firstFileStored: whenFirstFileStored(),
    download: AssetsManager.downloadPublication(id),
  })
  await server.call('intercept', { url: '.m4a', delay: 100 })
  const canceled = startDownload()
  await canceled.firstFileStored
  await otherTab.removePublication(id)
  await canceled.download
  await expect.poll(listFolder).toEqual([])

  const unlisted = startDownload()
  await unlisted.firstFileStored
  DownloadQueue.keepOnly(() => false)
  await unlisted.download
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
})

test('a tab that deletes the audio of a book keeps the text that another tab has just downloaded', async () => {
  const otherTab = new LocalAssetReader(await findCoverExtension())
  await otherTab.getTrackingItem(id)
  await AssetsManager.downloadPublication(id)
  await otherTab.downloads.removeAssets(id, [AUDIO])
  await goOffline()
  await startApplication()
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(false)
  expect(await AssetsManager.isAssetDownloaded(id, CONTENT)).toBe(true)
})

test('an update downloads only changed files and keeps the old version readable until it is complete', async () => {
  await AssetsManager.downloadPublication(id)
  const fileCount = (await listFolder()).length
  await publish([2])
  await AssetsManager.initBookAssets(id, true)
  expect((await AssetsManager.getPublicationTrackingItemView(id)).outdatedData).toBeGreaterThan(0)

  await server.call('intercept', { url: '.html', hold: true })
  await consumeRequestedFileUrls()
  const canceledUpdate = AssetsManager.updatePublication(id)
  await expect
    .poll(async () => (await consumeRequestedFileUrls()).some((url) => url.includes('.html')))
    .toBe(true)
  expect(await readParagraph(2)).not.toContain('New version')
  await AssetsManager.cancelUpdate(id)
  await expect(canceledUpdate).rejects.toMatchObject({ type: ErrorTypes.CLEAR_QUEUE })
  await server.call('stopIntercepting')
  await startApplication()
  expect(await readParagraph(2)).not.toContain('New version')
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBeGreaterThan(1000)

  await AssetsManager.initBookAssets(id, true)
  await consumeRequestedFileUrls()
  await AssetsManager.updatePublication(id)
  expect((await consumeRequestedFileUrls()).length).toBeLessThan(8)
  expect(await readParagraph(2)).toContain('New version')
  // Files that only the old version used are deleted when the file map is requested again.
  await AssetsManager.initBookAssets(id, true)
  await expect.poll(async () => (await listFolder()).length).toBe(fileCount)
  await goOffline()
  await startApplication()
  expect(await readParagraph(2)).toContain('New version')
  expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
})

test('downloaded text stays readable if the device is too full for the audio', async () => {
  await Promise.all(textTypes.map((type) => AssetsManager.downloadAsset(id, type)))
  const { write } = fileSystem
  vi.spyOn(fileSystem, 'write').mockImplementation(async (path, data) => {
    if (data.size > 20_000) throw Object.assign(new Error('full'), { code: 22 })
    return write(path, data)
  })
  await expect(AssetsManager.downloadAsset(id, AUDIO)).rejects.toMatchObject({ code: 22 })
  await AssetsManager.cancelDownloadingAsset(id, AUDIO)
  expect(DownloadQueue.getQueue()).toEqual([])
  await goOffline()
  await startApplication()
  expect((await readParagraph(2)).split(' ').length).toBeGreaterThan(5)
  expect(await AssetsManager.getPublicationTrackingItemView(id)).toMatchObject({
    isContentDownloaded: true,
    isAudioDownloaded: false,
  })
})

test('a download that fills the device leaves no empty files, and can be deleted although no space is left', async () => {
  const { createWritable } = FileSystemFileHandle.prototype
  let filesUntilFull = 4
  vi.spyOn(FileSystemFileHandle.prototype, 'createWritable').mockImplementation(async function (
    this: FileSystemFileHandle,
  ) {
    if (filesUntilFull-- <= 0) throw new DOMException('full', 'QuotaExceededError')
    return createWritable.call(this)
  })
  const results = await Promise.allSettled(textTypes.map((type) => AssetsManager.downloadAsset(id, type)))
  expect(results).toContainEqual({ status: 'rejected', reason: expect.objectContaining({ code: 22 }) })
  const { directories } = await AssetsManager.checkInternalMemory(FS)
  expect(directories[id]?.size).toBeGreaterThan(0)
  const files = await Promise.all(
    (await listFolder()).map(({ name }) => fileSystem.getFile(`publications/${id}/${name}`)),
  )
  expect(files.filter(({ size }) => !size)).toEqual([])

  await AssetsManager.removeAssets(id, textTypes)
  expect(await listFolder()).toEqual([])
  expect(DownloadQueue.getQueue()).toEqual([])
})

test('"Remove all" cancels running downloads and deletes all books except those to keep', async () => {
  const kept = await server.call('addBook', { id: `${id}-kept`, words: 300, chapters: 1 })
  await AssetsManager.downloadPublication(kept)
  const firstFileStored = whenFirstFileStored()
  const download = AssetsManager.downloadPublication(id)
  await firstFileStored
  await AssetsManager.removeAll(FS, [kept])
  await download
  await startApplication()
  await AssetsManager.resumeDownloadIfNeeded()
  const { directories } = await AssetsManager.checkInternalMemory(FS)
  expect(Object.keys(directories)).toEqual([kept])
  expect(await AssetsManager.isAssetDownloaded(kept, AUDIO)).toBe(true)
})

test('books whose download starts while "Remove all" is running are kept', async () => {
  await AssetsManager.downloadPublication(id)
  const newBooks = [`${id}-read`, `${id}-other`]
  for (const name of newBooks) await server.call('addBook', { id: name, words: 300, chapters: 1 })
  // Loads both tracking items, as if the pages of the books were open.
  await Promise.all(newBooks.map((name) => AssetsManager.initBookAssets(name)))
  await AssetsManager.downloadAsset(`${id}-read`, CONTENT)
  let newDownloads: Promise<unknown> | undefined
  const { list } = fileSystem
  vi.spyOn(fileSystem, 'list').mockImplementationOnce((path) => {
    newDownloads = Promise.all(newBooks.map(AssetsManager.downloadPublication))
    return list(path)
  })
  expect(await AssetsManager.removeAll(FS, [])).toEqual(newBooks)
  await newDownloads
  const { directories } = await AssetsManager.checkInternalMemory(FS)
  expect(Object.keys(directories).sort()).toEqual(newBooks.sort())
  for (const name of newBooks) expect(await AssetsManager.isAssetDownloaded(name, AUDIO)).toBe(true)
})

test.each<[string, () => Promise<{ blockedDownload: Promise<void>; unblock: () => unknown }>]>([
  [
    'waits for the file map',
    async () => {
      await server.call('intercept', { url: `${id}/publication.json`, hold: true })
      return {
        blockedDownload: AssetsManager.downloadPublication(id),
        unblock: () => server.call('stopIntercepting'),
      }
    },
  ],
  [
    'waits for the service worker',
    async () => {
      const installed = PromiseUtils.createDeferred()
      const { calls } = vi.spyOn(serviceWorker, 'whenInstalled').mockReturnValue(installed.promise).mock
      const blockedDownload = AssetsManager.downloadPublication(id)
      await expect.poll(() => calls.length).toBe(5)
      return { blockedDownload, unblock: installed.resolve }
    },
  ],
])(
  'a book whose download %s can be downloaded again while "Remove all" is running',
  async (_title, block) => {
    const { blockedDownload, unblock } = await block()
    let newDownload: Promise<void> | undefined
    const { list } = fileSystem
    vi.spyOn(fileSystem, 'list').mockImplementationOnce(async (path) => {
      newDownload = AssetsManager.downloadPublication(id)
      await unblock()
      await blockedDownload
      return list(path)
    })
    expect(await AssetsManager.removeAll(FS, [])).toEqual([id])
    await newDownload
    expect(await AssetsManager.isAssetDownloaded(id, AUDIO)).toBe(true)
  },
)
