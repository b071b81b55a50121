/** Starts and stops the progress bar `FakeProgressLine`. */
export const ProgressTaskState = {
  START_PROGRESS: 'start',
  STOP_PROGRESS: 'stop',
} as const
