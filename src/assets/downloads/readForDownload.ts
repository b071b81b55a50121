import { type FileAccess, FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper, refusalStatuses } from '@/assets/files/ReadOptions'

/** Reads a file with low priority, so that files for which the reader is waiting arrive first. */
export const readForDownload = (file: FileAccess): Promise<Blob> =>
  FilesHandling.readFile(file, {
    ...ReadOptionsHelper.getContentBlobOptions(),
    transport: { priority: 'low', filePurpose: 'download', expectedStatuses: refusalStatuses },
  })
