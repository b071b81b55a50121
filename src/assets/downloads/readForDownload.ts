import { type FileAccess, FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper, refusals } from '@/assets/files/ReadOptions'

/** Behind everything that the reader waits for. */
export const readForDownload = (file: FileAccess): Promise<Blob> =>
  FilesHandling.readFile(file, {
    ...ReadOptionsHelper.getContentBlobOptions(),
    transport: { priority: 'low', patience: Infinity, answers: refusals },
  })
