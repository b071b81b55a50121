import type { FileContents } from '@/assets/files/parseFileData'
import type { ReadOptions } from '@/assets/files/ReadOptions'
import type { ReadEncoding } from '@/core/constants/files/ReadEncodings'

/** Keeps copies of the server's files on the device. The key of a file is its path on the server, without the query. */
export interface RemoteFileCache {
  isReady(): boolean
  isFileInCache(key: string): boolean
  readFile<Encoding extends ReadEncoding>(
    key: string,
    options: ReadOptions<Encoding>,
  ): Promise<FileContents[Encoding]>
  /** Never rejects, even if the device is full. */
  saveFile(key: string, data: unknown): Promise<void>
  /** Never rejects. */
  downloadFileToCache(key: string): Promise<void>
}
