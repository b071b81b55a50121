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

interface CachedFile {
  /** In bytes. */
  size: number
  /** When it was cached, in ms. */
  date: number
}

interface CacheOptions {
  min: number
  max: number
  occupied: number
  limit: number
}

const DEFAULT_LIMIT = 104_857_600
const SMALLEST_LIMIT = 5_242_880
const LIMIT_KEY = 'CacheLimit'
const MANIFEST = 'cacheManifest.json'
const SAVE_PAUSE = 1000
const source = AssetSources.FS_TEMP

const logger = getLogger('ApplicationCacheStore')

let files = new Map<string, CachedFile>()
let limit = DEFAULT_LIMIT
let maxSpaceInBytes = DEFAULT_LIMIT
let ready = false

const countBytes = (): number => [...files.values()].reduce((sum, { size }) => sum + size, 0)

const getSize = (data: unknown): number => {
  if (data instanceof Blob) return data.size
  return data instanceof ArrayBuffer ? data.byteLength : new Blob([JSON.stringify(data)]).size
}

const writeManifest = (): Promise<void> =>
  FilesHandling.writeFile({ path: MANIFEST, source }, Object.fromEntries(files)).catch((error) =>
    logger.error(`get error on write manifest ${error}`),
  )

/** The oldest give way. They leave the manifest before they are deleted. */
async function keepLimit(): Promise<void> {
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
    if (result.status === 'rejected') logger.warn(`An old copy stays: ${result.reason}`)
  }
}

const keepLimitSoon = throttle(() => void keepLimit(), SAVE_PAUSE)

function addFile(path: string, size: number, date: number): void {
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
    reportReadFailure(failure as FileSystemError, 'get error on read manifest ')
    return new Map()
  }
}

/** Copies that were stored when the application ended before the manifest was written. */
async function addForgottenCopies(): Promise<void> {
  const paths = await FilesHandling.listPaths(source)
  const forgotten = paths.filter((path) => path !== MANIFEST && !files.has(path))
  for (const path of forgotten) {
    // Another tab may have removed it just now.
    const file = await FilesHandling.getFileInfo({ path, source }).catch(() => undefined)
    if (file) addFile(path, file.size, file.lastModified)
  }
}

async function saveFile(path: string, data: unknown): Promise<void> {
  try {
    await FilesHandling.writeFile({ path, source }, data)
    addFile(path, getSize(data), Date.now())
    keepLimitSoon()
  } catch (error) {
    if (isDeviceFull(error)) logger.warn(`No room for a copy of ${path}`)
    else logger.error(error)
  }
}

const pending = new Set<string>()

const cache: RemoteFileCache = {
  isReady: () => ready,
  isFileInCache: (path) => files.has(path),
  async readFile(path, options) {
    // Earlier versions have kept what a network sent in place of a sound.
    const file = await FilesHandling.getFileInfo({ path, source }).catch(() => undefined)
    if (file && (await isWebPage(file))) {
      files.delete(path)
      throw new Error(`The copy of ${path} is a web page`)
    }
    try {
      return await FilesHandling.readFile({ path, source }, options)
    } catch (error) {
      // A copy that has vanished is asked for anew.
      if ((error as FileSystemError).code === FileErrorCodes.MISSING_FILE_CODE) files.delete(path)
      throw error
    }
  },
  saveFile,
  async downloadFileToCache(path) {
    if (pending.has(path)) return
    pending.add(path)
    try {
      await saveFile(path, await readForDownload({ path, source: AssetSources.REMOTE }))
    } catch (error) {
      logger.warn(`No copy of ${path}: ${error}`)
    }
    pending.delete(path)
  },
}

/** Keeps what was heard of publications that are not on the device; the oldest gives way. */
export const ApplicationCacheStore = {
  ...cache,

  /** Never fails. */
  async init(): Promise<void> {
    ready = false
    files = new Map()
    try {
      await FilesHandling.getFileAssetDriver(source)
      maxSpaceInBytes = (await navigator.storage?.estimate())?.quota ?? DEFAULT_LIMIT
      limit = DEFAULT_LIMIT
      LocalStorageJson.set(LIMIT_KEY, limit)
      files = await readManifest()
      await addForgottenCopies()
      await keepLimit()
      ready = true
      FilesHandling.setRemoteFileCache(cache)
    } catch (error) {
      logger.warn(`Nothing that is heard can be kept: ${error}`)
    }
  },

  getOptions: (): CacheOptions => ({
    min: SMALLEST_LIMIT,
    max: maxSpaceInBytes,
    occupied: countBytes(),
    limit,
  }),
  async resetCacheLimit(options: { limit: number }): Promise<void> {
    limit = options.limit
    LocalStorageJson.set(LIMIT_KEY, limit)
    await keepLimit()
  },
  updateDate({ path, date }: { path: string; date: number }): void {
    const file = files.get(path)
    if (!file) return
    file.date = date
    keepLimitSoon()
  },
  /** What in the folder of the copies is no copy. */
  getExcludeEntries: (): string[] => [MANIFEST],
}
