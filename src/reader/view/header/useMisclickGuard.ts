import { useAppStore } from '@/core/readerStore'

/** In ms. After a click on "Play book", the text scrolls up for this long. */
const SCROLL_TIME = 1000

/**
 * Ignores clicks on other buttons while the text scrolls after a click on "Play book". The second click of a double
 * click would otherwise hit a button that has just moved under the pointer. Each component guards its own buttons.
 */
export function useMisclickGuard() {
  const { getters } = useAppStore()
  let blockedUntil = 0

  return {
    /** Call this for each click on the play button, before the narration starts or pauses. */
    startMisclickGuard(): void {
      // After a click that pauses the narration, the text does not scroll.
      if (!getters['PlaybackStore/isPlaying']) blockedUntil = performance.now() + SCROLL_TIME
    },
    /** Add this as a listener for the clicks on all other buttons, in the capture phase. */
    blockMisclick(click: Event): void {
      if (click.timeStamp >= blockedUntil) return
      click.preventDefault()
      click.stopPropagation()
    },
  }
}
