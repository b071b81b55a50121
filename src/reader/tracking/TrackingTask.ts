export const TrackingTaskTypes = {
  STOP_POSITION_TRACK: 'stopPositionTrack',
  START_DELAYED_POSITION_TRACK: 'startDelayedPositionTrack',
} as const

/**
 * A task for `PositionTracker`. `ProgressStore` has a queue for them, but at present it never contains more than one,
 * because each new task replaces the one that is waiting.
 */
export type TrackingTask =
  | { type: typeof TrackingTaskTypes.STOP_POSITION_TRACK }
  | { type: typeof TrackingTaskTypes.START_DELAYED_POSITION_TRACK; payload?: { startTrackingDelay?: number } }
