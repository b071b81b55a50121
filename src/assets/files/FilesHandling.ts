import type { FileAssetDriver, StorageSizes } from '@/assets/files/FileAssetDriver'
import { FilesHandlingFs } from '@/assets/files/FilesHandlingFs'
import { FilesHandlingLocalDb } from '@/assets/files/FilesHandlingLocalDb'
import { FilesHandlingRemote } from '@/assets/files/FilesHandlingRemote'
import { FilesHandlingSdCard } from '@/assets/files/FilesHandlingSdCard'
import type { FileContents } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import type { RemoteFileCache } from '@/assets/files/RemoteFileCache'
import type { Context } from '@/core/configuration/Context'
import { type AssetSource, AssetSources } from '@/core/constants/files/AssetSources'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'

export interface FileAccess {
  /** Relative to the folder that contains all publications, for example "the-tall-chair/publication.json". */
  path: string
  source: AssetSource
}

const remote = new FilesHandlingRemote()
const local = new FilesHandlingFs(AssetSources.FS, 'publications')
/** Contains the narration that `ApplicationCacheStore` caches. */
const temporary = new FilesHandlingFs(AssetSources.FS_TEMP, 'publications/tempDir')
const drivers: FileAssetDriver[] = [
  remote,
  local,
  temporary,
  new FilesHandlingSdCard(),
  new FilesHandlingLocalDb(),
]

function getDriver(source: AssetSource): FileAssetDriver {
  const driver = drivers.find(({ type }) => type === source)
  if (!driver) throw new Error(`Get unsupported accessType: ${source} in getFileAssetDriver`)
  return driver
}

/** Returns the driver of a source. Rejects if the source is not available now. */
async function getFileAssetDriver(source: AssetSource): Promise<FileAssetDriver> {
  const driver = getDriver(source)
  if (!driver.isAvailable()) throw driver.getUnavailableError()
  return driver
}

/** Reads and writes the files of publications in all sources. No other module accesses these files directly. */
export const FilesHandling = {
  /**
   * Opens the folders on the device. If one of them fails to open, the other can still be used. The failure is thrown
   * when both have finished.
   */
  async init({ downloadUrl }: Pick<Context, 'downloadUrl'>): Promise<void> {
    remote.serverUrl = downloadUrl
    const results = await Promise.allSettled([local.init(), temporary.init()])
    const failure = results.find((result) => result.status === 'rejected')
    if (failure) throw failure.reason
  },
  setRunId(runId: string): void {
    remote.runId = runId
  },
  setRemoteFileCache(cache: RemoteFileCache): void {
    remote.setCache(cache)
  },
  getFileAssetDriver,
  isAvailable: ({ source }: Pick<FileAccess, 'source'>): boolean => getDriver(source).isAvailable(),
  async readFile<Encoding extends ReadEncoding>(
    { path, source }: FileAccess,
    options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    return (await getFileAssetDriver(source)).readFile(path, options)
  },
  async writeFile({ path, source }: FileAccess, data: unknown): Promise<void> {
    await (await getFileAssetDriver(source)).writeFile(path, data)
  },
  async isExist({ path, source }: FileAccess): Promise<boolean> {
    return (await getFileAssetDriver(source)).isExist(path)
  },
  async removeFile({ path, source }: FileAccess): Promise<void> {
    await (await getFileAssetDriver(source)).removeFile(path)
  },
  /**
   * Returns the URL of a file, for example for an image element. Unlike the other functions, this does not require
   * that the source is available now, because the page may need the URL later.
   */
  async createFileSourcePath({ path, source }: FileAccess, options: ReadOptions): Promise<string> {
    return getDriver(source).createFileSourcePath(path, options)
  },
  async getInternalMemory(source: AssetSource, excludedNames: string[] = []): Promise<StorageSizes> {
    return (await getFileAssetDriver(source)).getInternalMemory(excludedNames)
  },
  /** Returns the paths of all files without opening them. */
  async listPaths(source: AssetSource): Promise<string[]> {
    return (await getFileAssetDriver(source)).listPaths()
  },
  async removeAll(source: AssetSource, excludedNames: string[] = []): Promise<void> {
    await (await getFileAssetDriver(source)).removeAll(excludedNames)
  },
  async getFileInfo({ path, source }: FileAccess): Promise<File> {
    return (await getFileAssetDriver(source)).getFileInfo(path)
  },
}
