import { ErrorTypes } from '@/core/constants/application/ErrorTypes'

/** Returns whether a download or an update was cancelled. */
export const isCancellation = (error: unknown): boolean => Object(error).type === ErrorTypes.CLEAR_QUEUE

export const formatDownloadError = (error: unknown): string =>
  error instanceof Error ? String(error) : JSON.stringify(error, null, 2)
