import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getTestServer } from '../../sample/server/testing/getTestServer'
import { ApplicationCacheStore } from '@/assets/ApplicationCacheStore'
import { AssetsManager } from '@/assets/AssetsManager'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { AssetTypes } from '@/core/constants/files/AssetTypes'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const { FS, FS_TEMP } = AssetSources
const server = getTestServer()
const megabytes = (count: number): Blob => new Blob([new Uint8Array(count * 1_048_576)])

beforeEach(async () => {
  await server.startNewBackEnd()
  const downloadUrl = `${location.origin}/server/`
  await AssetsManager.init({ downloadUrl, assetStretagy: AssetStrategy.OFFLINE_SOURCE })
  await FilesHandling.removeAll(FS)
  await ApplicationCacheStore.init()
})
afterEach(async () => {
  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
})

test('narration that was played online can be played again offline, unless its cached file was deleted', async () => {
  const id = await server.call('addBook', { id: `heard-${crypto.randomUUID()}`, words: 200, chapters: 1 })
  const [{ offset: [start, length] = [0, 0] } = {}] = await AssetsManager.readAlignmentIndex(id)
  const range = { start, end: start + length }
  const times = await AssetsManager.bookAlignmentByChunk(id, range)
  const { size } = await AssetsManager.readAudioFile(id, 'para_2')
  const path = `${id}/${await AssetsManager.getRealFileName(id, 'alignment.dat')}`
  await expect.poll(() => ApplicationCacheStore.isFileInCache(path)).toBe(true)

  await server.call('setReachable', { isReachable: false })
  // Otherwise the browser could answer from its own HTTP cache.
  OnlineStatusMonitor.setOffline()
  await ApplicationCacheStore.init()
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBe(size)
  expect(await AssetsManager.bookAlignmentByChunk(id, range)).toEqual(times)

  const audioPath = `${id}/${await AssetsManager.getRealFileName(id, 'para_2.m4a')}`
  await FilesHandling.removeFile({ path: audioPath, source: FS_TEMP })
  await expect(AssetsManager.readAudioFile(id, 'para_2')).rejects.toThrow()
  await server.call('setReachable', { isReachable: true })
  OnlineStatusMonitor.setOnline()
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBe(size)
})

test('the sign-in page of a public network is never cached or downloaded instead of an audio file', async () => {
  const id = await server.call('addBook', { id: `portal-${crypto.randomUUID()}`, words: 200, chapters: 1 })
  const path = `${id}/${await AssetsManager.getRealFileName(id, 'para_2.m4a')}`
  const page = new Blob(['<!-- Hotel -->\n<!DOCTYPE html><title>Sign in</title>'])
  const fetchMock = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response(page))
  await expect(AssetsManager.readAudioFile(id, 'para_2')).rejects.toMatchObject({ type: 'networkError' })
  await expect(AssetsManager.downloadAsset(id, AssetTypes.AUDIO)).rejects.toThrow('web page')
  fetchMock.mockRestore()
  const { size } = await AssetsManager.readAudioFile(id, 'para_2')
  expect(size).toBeGreaterThan(1000)

  await FilesHandling.writeFile({ path, source: FS_TEMP }, page)
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBe(size)
  await AssetsManager.downloadPublication(id)
  await FilesHandling.writeFile({ path, source: FS }, page)
  expect((await AssetsManager.readAudioFile(id, 'para_2')).size).toBe(size)
  expect((await FilesHandling.getFileInfo({ path, source: FS })).size).toBe(size)
})

test('a cached audio file is not requested again when its book is downloaded', async () => {
  const id = await server.call('addBook', { id: `saved-${crypto.randomUUID()}`, words: 200, chapters: 1 })
  await AssetsManager.readAudioFile(id, 'para_2')
  await server.call('consumeRequests')
  await AssetsManager.downloadAsset(id, AssetTypes.AUDIO)
  const requestedUrls = (await server.call('consumeRequests')).map(({ url }) => url)
  const isFetched = async (name: string) => {
    const file = await AssetsManager.getRealFileName(id, name)
    return requestedUrls.some((url) => url.includes(file))
  }
  expect([await isFetched('para_2.m4a'), await isFetched('para_3.m4a')]).toEqual([false, true])
})

test('an audio file that was played before the cache was ready is cached afterwards', async () => {
  const id = await server.call('addBook', { id: `early-${crypto.randomUUID()}`, words: 200, chapters: 1 })
  FilesHandling.setRemoteFileCache({ ...ApplicationCacheStore, isReady: () => false })
  await AssetsManager.readAudioFile(id, 'para_2')
  await ApplicationCacheStore.init()
  const audioPath = `${id}/${await AssetsManager.getRealFileName(id, 'para_2.m4a')}`
  await expect.poll(() => ApplicationCacheStore.isFileInCache(audioPath)).toBe(true)
})

test('the oldest files are deleted when the cache exceeds its limit, even if the manifest does not list them', async () => {
  await FilesHandling.writeFile({ path: 'a/unlisted', source: FS_TEMP }, megabytes(3))
  await ApplicationCacheStore.init()
  expect(ApplicationCacheStore.getOptions()).toMatchObject({ occupied: 3 * 1_048_576, limit: 104_857_600 })
  await ApplicationCacheStore.saveFile('a/new', megabytes(2))
  await ApplicationCacheStore.resetCacheLimit({ limit: 4 * 1_048_576 })
  expect(ApplicationCacheStore.isFileInCache('a/unlisted')).toBe(false)
  expect(await FilesHandling.isExist({ path: 'a/unlisted', source: FS_TEMP })).toBe(false)
  const cachedFile = await ApplicationCacheStore.readFile('a/new', ReadOptionsHelper.getBlobOptions())
  expect(cachedFile.size).toBe(2 * 1_048_576)
})
