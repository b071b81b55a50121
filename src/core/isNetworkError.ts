import { ErrorTypes } from '@/core/constants/application/ErrorTypes'

/** Whether the connection is to blame, rather than the publication or this application. */
export const isNetworkError = (error: unknown): boolean =>
  [error, (Object(error) as { type?: unknown }).type].includes(ErrorTypes.NETWORK_ERROR)
