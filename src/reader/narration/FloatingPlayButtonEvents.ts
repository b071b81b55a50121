export const FloatingPlayButtonEvents = { PLAY_AUDIO: 'playAudio' } as const
