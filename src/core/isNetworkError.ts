import { ErrorTypes } from '@/core/constants/application/ErrorTypes'

/** Whether a lost connection has caused the error. It can be the error type itself, or an object with this type. */
export const isNetworkError = (error: unknown): boolean =>
  error === ErrorTypes.NETWORK_ERROR ||
  (Object(error) as { type?: unknown }).type === ErrorTypes.NETWORK_ERROR
