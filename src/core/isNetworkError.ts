import { ErrorTypes } from '@/core/constants/application/ErrorTypes'

/** Whether the connection caused the error, and not the publication or the application. */
export const isNetworkError = (error: unknown): boolean =>
  [error, (Object(error) as { type?: unknown }).type].includes(ErrorTypes.NETWORK_ERROR)
