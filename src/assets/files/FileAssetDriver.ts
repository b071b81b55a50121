import type { FileContents } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'

export interface StorageSizes {
  directories: Record<string, { size: number }>
  size: number
}

/** One place that holds files. What a driver does not provide fails. */
export abstract class FileAssetDriver {
  constructor(readonly type: AssetSource) {}

  abstract isAvailable(): boolean

  getUnavailableError(): Error {
    return new Error(`FileAssetDriver: ${this.type} is not available`)
  }

  createFileSourcePath(_path: string, _options: ReadOptions): Promise<string> {
    return this.refuse('createFileSourcePath')
  }

  readFile<Encoding extends ReadEncoding>(
    _path: string,
    _options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]> {
    return this.refuse('readFile')
  }

  writeFile(_path: string, _data: unknown): Promise<void> {
    return this.refuse('writeFile')
  }

  isExist(_path: string): Promise<boolean> {
    return this.refuse('isExist')
  }

  removeFile(_path: string): Promise<void> {
    return this.refuse('removeFile')
  }

  getInternalMemory(_excludedNames: string[]): Promise<StorageSizes> {
    return this.refuse('getInternalMemory')
  }

  listPaths(): Promise<string[]> {
    return this.refuse('listPaths')
  }

  removeAll(_excludedNames: string[]): Promise<void> {
    return this.refuse('removeAll')
  }

  getFileInfo(_path: string): Promise<File> {
    return this.refuse('getFileInfo')
  }

  private refuse(operation: string): never {
    throw new Error(`Need implement ${operation} for file handling`)
  }
}
