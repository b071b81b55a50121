import { createFileSystemError } from '@/assets/files/createFileSystemError'
import { FileAssetDriver, type StorageSizes } from '@/assets/files/FileAssetDriver'
import { type FileContents, parseFileData } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import { ContentReadModes } from '@/core/constants/files/ContentReadModes'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'
import { getLogger } from '@/core/logging/Logger'
import { ClientNodeContext } from '@/platform/ClientNodeContext'
import { fileSystem } from '@/platform/fileSystem'

const logger = getLogger('FilesHandlingFs')

const isMissingFileError = (failure: unknown): boolean =>
  (failure as { code?: number }).code === FileErrorCodes.MISSING_FILE_CODE

function toBlob(data: unknown): Blob {
  if (data instanceof Blob) return data
  const isTextOrBytes = typeof data === 'string' || data instanceof ArrayBuffer
  return new Blob([isTextOrBytes ? data : JSON.stringify(data)])
}

/** Chromium writes to a temporary ".crswap" file first, which replaces the real file when it is closed. */
const isSwapFile = (name: string): boolean => name.endsWith('.crswap')

/** Running changes by full path. Shared by all drivers, because the folder of FS contains that of FS_TEMP. */
const pendingChanges = new Map<string, Promise<void>>()

/** For `catch`: a file or folder that was deleted in the meantime counts as empty. Other failures are thrown again. */
function ignoreMissingFile(failure: unknown): [] {
  if (isMissingFileError(failure)) return []
  throw failure
}

async function listFileSizes(
  path: string,
  excludedNames: string[],
): Promise<{ path: string; size: number }[]> {
  const entries = await fileSystem.list(path).catch(ignoreMissingFile)
  const counted = entries.filter(({ name }) => !excludedNames.includes(name) && !isSwapFile(name))
  const files = counted.map(async ({ name, isFolder }) => {
    const entryPath = `${path}/${name}`
    if (isFolder) return listFileSizes(entryPath, excludedNames)
    return fileSystem.getFile(entryPath).then(({ size }) => [{ path: entryPath, size }], ignoreMissingFile)
  })
  return (await Promise.all(files)).flat()
}

/** Waits for earlier changes of the same path, its parent folders and everything inside it. Then it calls `change`. */
function runAfterEarlierChanges(path: string, change: () => Promise<void>): Promise<void> {
  const overlaps = (other: string): boolean =>
    other === path || other.startsWith(`${path}/`) || path.startsWith(`${other}/`)
  const earlierChanges = [...pendingChanges].flatMap(([other, running]) => (overlaps(other) ? running : []))
  const result = Promise.allSettled(earlierChanges).then(change)
  pendingChanges.set(path, result)
  const removeFromPending = (): void => {
    if (pendingChanges.get(path) === result) pendingChanges.delete(path)
  }
  result.then(removeFromPending, removeFromPending)
  return result
}

/** Reads and writes files in one folder of the device. Paths are relative to this folder. */
export class FilesHandlingFs extends FileAssetDriver {
  private isOpen = false

  constructor(
    type: AssetSource,
    private readonly folder: string,
  ) {
    super(type)
  }

  async init(): Promise<void> {
    this.isOpen = false
    const { isSafari, native, userAgentParams } = ClientNodeContext
    if (!(await fileSystem.isUsable())) {
      const { name, version } = userAgentParams.browser
      logger.warn(`File system is not available for ${name} browser ${version}.`)
      return
    }
    if (isSafari && !native) {
      logger.error('Unsupported environment for FS.')
      return
    }
    try {
      await fileSystem.open()
      this.isOpen = true
    } catch (failure) {
      logger.error(failure)
      throw createFileSystemError(failure, `On init ${this.type} error.`)
    }
  }

  isAvailable(): boolean {
    return this.isOpen
  }

  override getUnavailableError(): Error {
    return Object.assign(super.getUnavailableError(), { type: ErrorTypes.FS_UNAVAILABLE })
  }

  override createFileSourcePath(path: string): Promise<string> {
    return fileSystem.getAddress(this.createFullPath(path))
  }

  override async readFile<Encoding extends ReadEncoding>(
    path: string,
    options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    try {
      const file = await fileSystem.getFile(this.createFullPath(path))
      // An empty file comes from an interrupted download. Reading it must fail. The message is added below.
      if (!file.size) throw new Error('')
      const isPart = options.accessType === ContentReadModes.CHUNKED
      const bytes = isPart ? file.slice(options.chunkOffset.start, options.chunkOffset.end) : file
      return parseFileData(await bytes.arrayBuffer(), options.encoding)
    } catch (failure) {
      throw createFileSystemError(failure, `Error in fn getFile for path: ${path}. `)
    }
  }

  override writeFile(path: string, data: unknown): Promise<void> {
    return runAfterEarlierChanges(this.createFullPath(path), async () => {
      try {
        await fileSystem.write(this.createFullPath(path), toBlob(data))
      } catch (failure) {
        logger.warn(`get ProgressEvent error ${failure} on write file ${path}`)
        throw createFileSystemError(failure, `Error in _createFileEntry fn fileSourcePath ${path}`)
      }
    })
  }

  override removeFile(path: string): Promise<void> {
    return runAfterEarlierChanges(this.createFullPath(path), () => this.removeIfPresent(path))
  }

  override isExist(path: string): Promise<boolean> {
    return this.getFileInfo(path).then(
      () => true,
      () => false,
    )
  }

  override getFileInfo(path: string): Promise<File> {
    return fileSystem.getFile(this.createFullPath(path))
  }

  /** Adds up the sizes for each publication, whose id is the second part of the path: "publications/<id>/…". */
  override async getInternalMemory(excludedNames: string[]): Promise<StorageSizes> {
    const sizes: StorageSizes = { directories: {}, size: 0 }
    try {
      for (const { path, size } of await listFileSizes(this.folder, excludedNames)) {
        const name = path.split('/')[1] ?? ''
        sizes.directories[name] = { size: (sizes.directories[name]?.size ?? 0) + size }
        sizes.size += size
      }
      return sizes
    } catch (failure) {
      logger.error(`get error on getInternalMemory set 0 as default error:${failure}`)
      return { directories: {}, size: 0 }
    }
  }

  override async listPaths(folder = this.folder): Promise<string[]> {
    const entries = await fileSystem.list(folder).catch(ignoreMissingFile)
    const paths = entries.map(async ({ name, isFolder }) => {
      const path = `${folder}/${name}`
      if (isFolder) return this.listPaths(path)
      return isSwapFile(name) ? [] : [path.slice(this.folder.length + 1)]
    })
    return (await Promise.all(paths)).flat()
  }

  override removeAll(excludedNames: string[]): Promise<void> {
    return runAfterEarlierChanges(this.folder, async () => {
      const entries = await fileSystem.list(this.folder).catch(ignoreMissingFile)
      const names = entries.map(({ name }) => name).filter((name) => !excludedNames.includes(name))
      // `removeFile` would wait until this change of the parent folder has ended, which would never happen.
      await Promise.all(names.map((name) => this.removeIfPresent(name)))
    })
  }

  private createFullPath(path: string): string {
    return `${this.folder}/${path}`
  }

  private async removeIfPresent(path: string): Promise<void> {
    try {
      await fileSystem.remove(this.createFullPath(path))
    } catch (failure) {
      if (isMissingFileError(failure)) return
      throw createFileSystemError(failure, `Error in removeFileEntry fn. fileEntry name ${path}`)
    }
  }
}
