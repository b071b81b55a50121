export const TrackingTaskTypes = {
  STOP_POSITION_TRACK: 'stopPositionTrack',
  START_DELAYED_POSITION_TRACK: 'startDelayedPositionTrack',
  START_AUDIO_TRACK: 'startAudioTrack',
  STOP_AUDIO_TRACK: 'stopAudioTrack',
} as const

/** How silent reading and listening hand over to each other; the first task of the queue is the current one. */
export type TrackingTask =
  | { type: typeof TrackingTaskTypes.STOP_POSITION_TRACK }
  | { type: typeof TrackingTaskTypes.START_DELAYED_POSITION_TRACK; payload?: { startTrackingDelay?: number } }
  | { type: typeof TrackingTaskTypes.START_AUDIO_TRACK; payload: { serializeLocator: string } }
  | { type: typeof TrackingTaskTypes.STOP_AUDIO_TRACK }
