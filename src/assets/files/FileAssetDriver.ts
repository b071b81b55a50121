import type { FileContents } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'

/** Sizes in bytes. */
export interface StorageSizes {
  /** By the name of the publication's folder. */
  directories: Record<string, { size: number }>
  size: number
}

/** Reads and writes the files of one source. Operations that a subclass does not override throw an error. */
export abstract class FileAssetDriver {
  constructor(readonly type: AssetSource) {}

  abstract isAvailable(): boolean

  getUnavailableError(): Error {
    return new Error(`FileAssetDriver: ${this.type} is not available`)
  }

  /** Despite its name, returns the URL of a file. */
  createFileSourcePath(_path: string, _options: ReadOptions): Promise<string> {
    return this.throwNotImplemented('createFileSourcePath')
  }

  readFile<Encoding extends ReadEncoding>(
    _path: string,
    _options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    return this.throwNotImplemented('readFile')
  }

  writeFile(_path: string, _data: unknown): Promise<void> {
    return this.throwNotImplemented('writeFile')
  }

  isExist(_path: string): Promise<boolean> {
    return this.throwNotImplemented('isExist')
  }

  removeFile(_path: string): Promise<void> {
    return this.throwNotImplemented('removeFile')
  }

  getInternalMemory(_excludedNames: string[]): Promise<StorageSizes> {
    return this.throwNotImplemented('getInternalMemory')
  }

  listPaths(): Promise<string[]> {
    return this.throwNotImplemented('listPaths')
  }

  removeAll(_excludedNames: string[]): Promise<void> {
    return this.throwNotImplemented('removeAll')
  }

  getFileInfo(_path: string): Promise<File> {
    return this.throwNotImplemented('getFileInfo')
  }

  private throwNotImplemented(operation: string): never {
    throw new Error(`Need implement ${operation} for file handling`)
  }
}
