export const UpdateEvents = {
  /** On the phone: the server knows a newer version. */
  UPDATE_DOWNLOADED: 'update-downloaded',
  UPDATE_AVAILABLE: 'update-available',
  UPDATE_NOT_AVAILABLE: 'update-not-available',
  UPDATE_ERROR: 'update-error',
} as const

export type UpdateEvent = (typeof UpdateEvents)[keyof typeof UpdateEvents]
