export const ProgressTaskState = {
  START_PROGRESS: 'start',
  STOP_PROGRESS: 'stop',
} as const
