/** Events that `AudioPlayer` emits. Before it emits an error, it pauses the narration. */
export const AudioPlayerEvents = {
  /** Emitted after the narration data has loaded or has failed to load, not when the component is mounted. */
  MOUNTED: 'audioPlayerMounted',
  NETWORK_ERROR: 'audioPlayerNetworkError',
  ERROR: 'audioPlayerError',
} as const

export interface AudioPlayerEvent {
  type: (typeof AudioPlayerEvents)[keyof typeof AudioPlayerEvents]
  data: { error?: unknown }
}
