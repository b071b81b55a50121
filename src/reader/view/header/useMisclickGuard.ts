import { useAppStore } from '@/core/readerStore'

/** In ms: so long the text glides up after "Play book". */
const GLIDE = 1000

/** Drops a second press on the play button that comes too late: it would reach what the text has brought under the finger. */
export function useMisclickGuard() {
  const { getters } = useAppStore()
  let end = 0

  return {
    /** At each press on the play button; one that pauses moves nothing. */
    handlePlayClick(): void {
      if (!getters['PlaybackStore/isPlaying']) end = performance.now() + GLIDE
    },
    blockMisclick(press: Event): void {
      if (press.timeStamp >= end) return
      press.preventDefault()
      press.stopPropagation()
    },
  }
}
