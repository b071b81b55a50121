export const TrackingTaskTypes = {
  STOP_POSITION_TRACK: 'stopPositionTrack',
  START_DELAYED_POSITION_TRACK: 'startDelayedPositionTrack',
} as const

/** A task for `PositionTracker`. `ProgressStore` holds a queue of them, whose first task is the current one. */
export type TrackingTask =
  | { type: typeof TrackingTaskTypes.STOP_POSITION_TRACK }
  | { type: typeof TrackingTaskTypes.START_DELAYED_POSITION_TRACK; payload?: { startTrackingDelay?: number } }
