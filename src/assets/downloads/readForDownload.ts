import { type FileAccess, FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper } from '@/assets/files/ReadOptions'

/** All downloads share the line: a file may wait long for its turn while the others arrive. */
const line = { lastArrival: 0 }

/** Behind everything that the reader waits for. */
export const readForDownload = (file: FileAccess): Promise<Blob> =>
  FilesHandling.readFile(file, {
    ...ReadOptionsHelper.getContentBlobOptions(),
    transport: { priority: 'low', line },
  })
