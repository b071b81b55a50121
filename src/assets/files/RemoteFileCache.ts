import type { FileContents } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'

/** Copies of the server's files on the device, by their path on the server. */
export interface RemoteFileCache {
  isReady(): boolean
  isFileInCache(key: string): boolean
  readFile<Encoding extends ReadEncoding>(
    key: string,
    options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]>
  saveFile(key: string, data: unknown): Promise<void>
  /** Never fails. */
  downloadFileToCache(key: string): Promise<void>
}
