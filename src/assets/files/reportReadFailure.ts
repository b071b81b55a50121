import type { FileSystemError } from '@/assets/files/createFileSystemError'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { FileErrorCodes } from '@/core/constants/files/FileErrorCodes'
import { getLogger } from '@/core/logging/Logger'

const logger = getLogger('reportReadFailure')

/**
 * Logs why a file on the device could not be read. Missing files are not logged, because most publications are not
 * downloaded.
 */
export function reportReadFailure(failure: FileSystemError & { type?: string }, message: string): void {
  if (failure.code === FileErrorCodes.MISSING_FILE_CODE) return
  if (failure.type === ErrorTypes.FS_UNAVAILABLE) logger.warn(failure.message)
  else logger.error(`${message}${failure}`)
}
