export const TrackingTaskTypes = {
  STOP_POSITION_TRACK: 'stopPositionTrack',
  START_DELAYED_POSITION_TRACK: 'startDelayedPositionTrack',
} as const

/** What the tracker of silent reading is asked for; the first task of the queue is the current one. */
export type TrackingTask =
  | { type: typeof TrackingTaskTypes.STOP_POSITION_TRACK }
  | { type: typeof TrackingTaskTypes.START_DELAYED_POSITION_TRACK; payload?: { startTrackingDelay?: number } }
