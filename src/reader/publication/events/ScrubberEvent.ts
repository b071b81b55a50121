/*
 * Types an error event with unchecked data that `ScrollEvent` includes.
 */
import type { ErrorTypes } from '@/core/constants/application/ErrorTypes'

export interface ScrubberEvent {
  type: typeof ErrorTypes.NETWORK_ERROR | 'scrubberError'
  data: unknown
}
