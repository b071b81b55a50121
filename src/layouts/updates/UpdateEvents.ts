export const UpdateEvents = {
  /** The update can be installed. On phones, it is in the app store, and nothing has been downloaded yet. */
  UPDATE_DOWNLOADED: 'update-downloaded',
  /** The desktop application is downloading an update. */
  UPDATE_AVAILABLE: 'update-available',
  UPDATE_NOT_AVAILABLE: 'update-not-available',
  UPDATE_ERROR: 'update-error',
} as const

export type UpdateEvent = (typeof UpdateEvents)[keyof typeof UpdateEvents]
