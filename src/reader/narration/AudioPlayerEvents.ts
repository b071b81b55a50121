/** What the narration player tells its owner; the last two pause the narration first. */
export const AudioPlayerEvents = {
  MOUNTED: 'audioPlayerMounted',
  NETWORK_ERROR: 'audioPlayerNetworkError',
  ERROR: 'audioPlayerError',
} as const

export interface AudioPlayerEvent {
  type: (typeof AudioPlayerEvents)[keyof typeof AudioPlayerEvents]
  data: { error?: unknown }
}
