import { type FileAccess, FilesHandling } from '@/assets/files/FilesHandling'
import { ReadOptionsHelper, refusalStatuses } from '@/assets/files/ReadOptions'

/** Reads a file with low priority, so that files that the open book needs arrive first. */
export const readForDownload = (file: FileAccess): Promise<Blob> =>
  FilesHandling.readFile(file, {
    ...ReadOptionsHelper.getContentBlobOptions(),
    transport: { priority: 'low', filePurpose: 'download', expectedStatuses: refusalStatuses },
  })
