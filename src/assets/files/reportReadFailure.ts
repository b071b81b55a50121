import type { FileSystemError } from '@/assets/files/createFileSystemError'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { getLogger } from '@/core/logging/Logger'

const logger = getLogger('LocalAssetReader')

/** Most publications are not on the device, and some browsers keep no files. */
export function reportReadFailure(failure: FileSystemError & { type?: string }, message: string): void {
  if (failure.code === FileErrorCodes.MISSING_FILE_CODE) return
  if (failure.type === ErrorTypes.FS_UNAVAILABLE) logger.warn(failure.message)
  else logger.error(`${message}${failure}`)
}
