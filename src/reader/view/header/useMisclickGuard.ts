import { useAppStore } from '@/core/readerStore'

/** In ms. After a click on "Play book", the text scrolls up for this long. */
const SCROLL_TIME = 1000

/**
 * Ignores clicks on other buttons while the text scrolls after a click on "Play book". The second click of a double
 * click would otherwise hit a button that has just moved under the pointer.
 */
export function useMisclickGuard() {
  const { getters } = useAppStore()
  let blockedUntil = 0

  return {
    /** Call this for each click on the play button. After a click that pauses, the text does not scroll. */
    handlePlayClick(): void {
      if (!getters['PlaybackStore/isPlaying']) blockedUntil = performance.now() + SCROLL_TIME
    },
    blockMisclick(click: Event): void {
      if (click.timeStamp >= blockedUntil) return
      click.preventDefault()
      click.stopPropagation()
    },
  }
}
