import { throttle } from 'es-toolkit'
import type { FileSystemError } from '@/assets/files/createFileSystemError'
import { FilesHandling } from '@/assets/files/FilesHandling'
import { isDeviceFull } from '@/assets/files/isDeviceFull'
import { isWebPage } from '@/assets/files/isWebPage'
import { readForDownload } from '@/assets/downloads/readForDownload'
import type { RemoteFileCache } from '@/assets/files/RemoteFileCache'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'
import { reportReadFailure } from '@/assets/files/reportReadFailure'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { getLogger } from '@/core/logging/Logger'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'

// The cache for the narration files of publications that are not downloaded. What the user has heard can then be played
// again offline.

interface CachedFile {
  /** In bytes. */
  size: number
  /** When the file was cached, in ms since 1970. */
  date: number
}

/** The size limit of the cache, the range in which it can be set, and the size of the cached files, all in bytes. */
interface CacheOptions {
  min: number
  max: number
  occupied: number
  limit: number
}

/** 100 MiB. */
const DEFAULT_LIMIT = 104_857_600
/** 5 MiB. */
const MIN_LIMIT = 5_242_880
/** Key in local storage. The application only writes it: after each start, the default limit applies again. */
const LIMIT_KEY = 'CacheLimit'
const MANIFEST = 'cacheManifest.json'
/** In ms. The manifest is written at most once in this time, even if many files are cached. */
const MANIFEST_INTERVAL = 1000
/** The folder of the cache. */
const source = AssetSources.FS_TEMP

const logger = getLogger('ApplicationCacheStore')

/** The cached files, by path. */
let files = new Map<string, CachedFile>()
/** In bytes. */
let limit = DEFAULT_LIMIT
/** How much the browser allows this application to store. */
let maxSpaceInBytes = DEFAULT_LIMIT
let isCacheReady = false
/** The paths of the files that are being downloaded. */
const pendingDownloads = new Set<string>()

const countBytes = (): number => [...files.values()].reduce((sum, { size }) => sum + size, 0)

const getSize = (data: unknown): number => {
  if (data instanceof Blob) return data.size
  return data instanceof ArrayBuffer ? data.byteLength : new Blob([JSON.stringify(data)]).size
}

const writeManifest = (): Promise<void> =>
  FilesHandling.writeFile({ path: MANIFEST, source }, Object.fromEntries(files)).catch((error) =>
    logger.error(`get error on write manifest ${error}`),
  )

/**
 * Deletes the oldest files until the limit is met, and writes the manifest. The manifest is written before the files
 * are deleted, so that it never lists a file that no longer exists.
 */
async function enforceLimit(): Promise<void> {
  const oldestFirst = [...files].toSorted(([, a], [, b]) => a.date - b.date)
  const deleted: string[] = []
  let occupied = countBytes()
  for (const [path, { size }] of oldestFirst) {
    if (occupied <= limit) break
    files.delete(path)
    deleted.push(path)
    occupied -= size
  }
  await writeManifest()
  const results = await Promise.allSettled(deleted.map((path) => FilesHandling.removeFile({ path, source })))
  for (const result of results) {
    if (result.status === 'rejected')
      logger.warn(`An old file was not deleted from the cache: ${result.reason}`)
  }
}

const enforceLimitThrottled = throttle(() => void enforceLimit(), MANIFEST_INTERVAL)

/** The path of a file contains its hash. So if the file is saved again, its size is the same. */
function addToFileList(path: string, size: number, date: number): void {
  if (!files.has(path)) files.set(path, { size, date })
}

async function readManifest(): Promise<Map<string, CachedFile>> {
  try {
    const content = await FilesHandling.readFile(
      { path: MANIFEST, source },
      ReadOptionsHelper.getParsedJsonOptions(),
    )
    const entries = Object.entries(content as Record<string, CachedFile>)
    return new Map(entries.filter(([, entry]) => Number.isFinite(entry?.size) && Number.isFinite(entry.date)))
  } catch (failure) {
    reportReadFailure(failure as FileSystemError, 'The list of cached files could not be read: ')
    return new Map()
  }
}

/** Adds files that are missing in the manifest, because the application was closed before it was written. */
async function addUnlistedFiles(): Promise<void> {
  const paths = await FilesHandling.listPaths(source)
  const unlistedPaths = paths.filter((path) => path !== MANIFEST && !files.has(path))
  for (const path of unlistedPaths) {
    // Another tab can have deleted the file in the meantime.
    const file = await FilesHandling.getFileInfo({ path, source }).catch(() => undefined)
    if (file) addToFileList(path, file.size, file.lastModified)
  }
}

async function saveFile(path: string, data: unknown): Promise<void> {
  try {
    await FilesHandling.writeFile({ path, source }, data)
    addToFileList(path, getSize(data), Date.now())
    enforceLimitThrottled()
  } catch (error) {
    if (isDeviceFull(error)) logger.warn(`The device has no space to cache ${path}`)
    else logger.error(error)
  }
}

const cache: RemoteFileCache = {
  isReady: () => isCacheReady,
  isFileInCache: (path) => files.has(path),
  async readFile(path, options) {
    // Earlier versions could cache the sign-in page of a network instead of the audio. Such a file counts as missing.
    const file = await FilesHandling.getFileInfo({ path, source }).catch(() => undefined)
    if (file && (await isWebPage(file))) {
      files.delete(path)
      throw new Error(`The cached file ${path} is a web page`)
    }
    try {
      return await FilesHandling.readFile({ path, source }, options)
    } catch (error) {
      // A file that no longer exists must not count as cached.
      if ((error as FileSystemError).code === FileErrorCodes.MISSING_FILE_CODE) files.delete(path)
      throw error
    }
  },
  saveFile,
  async downloadFileToCache(path) {
    if (pendingDownloads.has(path)) return
    pendingDownloads.add(path)
    try {
      await saveFile(path, await readForDownload({ path, source: AssetSources.REMOTE }))
    } catch (error) {
      logger.warn(`${path} was not cached: ${error}`)
    }
    pendingDownloads.delete(path)
  },
}

/**
 * The cache with its settings. `FilesHandling` reads and saves files through the part that is called `cache` above.
 * Despite its name, this is not a module of the Vuex store. `getOptions`, `resetCacheLimit` and `updateDate` are not
 * used at present.
 */
export const ApplicationCacheStore = {
  ...cache,

  /**
   * Opens the cache with the default limit, even if another one was set before. Called at the start, and again when the
   * cached files have been deleted together with the publications. Never rejects.
   */
  async init(): Promise<void> {
    isCacheReady = false
    files = new Map()
    try {
      // Throws if the device cannot store files.
      await FilesHandling.getFileAssetDriver(source)
      maxSpaceInBytes = (await navigator.storage?.estimate())?.quota ?? DEFAULT_LIMIT
      limit = DEFAULT_LIMIT
      LocalStorageJson.set(LIMIT_KEY, limit)
      files = await readManifest()
      await addUnlistedFiles()
      await enforceLimit()
      isCacheReady = true
      FilesHandling.setRemoteFileCache(cache)
    } catch (error) {
      logger.warn(`Narration cannot be cached: ${error}`)
    }
  },

  getOptions: (): CacheOptions => ({
    min: MIN_LIMIT,
    max: maxSpaceInBytes,
    occupied: countBytes(),
    limit,
  }),
  async resetCacheLimit(options: { limit: number }): Promise<void> {
    limit = options.limit
    LocalStorageJson.set(LIMIT_KEY, limit)
    await enforceLimit()
  },
  updateDate({ path, date }: { path: string; date: number }): void {
    const file = files.get(path)
    if (!file) return
    file.date = date
    // Writes the new date to the manifest.
    enforceLimitThrottled()
  },
  /** Returns the names in the cache folder that are not cached files. */
  getExcludeEntries: (): string[] => [MANIFEST],
}
