import { debounce } from 'es-toolkit'
import { onScopeDispose } from 'vue'
import { isKeyForPage } from '@/core/utilities/isKeyForPage'
import type { ScrollArea } from '@/reader/view/scroll/list/ScrollArea'
import type { TextEnd } from '@/reader/view/scroll/ScrollParams'

interface EndKeyScroll {
  /** Returns the end of the text to which the user scrolls with Home or End. Undefined if they don't. */
  getWantedEnd: () => TextEnd | undefined
  /** Must be called for all input of the user. Home and End start such a scroll, any other input ends it. */
  handleInput: (event: Event) => void
  /** Must be called for each scroll event of the user. When there are no more of them, the scroll is over. */
  keepWantedEnd: () => void
  /** Scrolls to the wanted end if the browser has not reached it. */
  completeScroll: () => void
}

/** In ms. After Home or End is pressed, the browser begins to scroll within this time, even on a slow device. */
const KEY_SCROLL_DELAY = 1000
const textEndsByKey: Partial<Record<string, TextEnd>> = { Home: 'first', End: 'last' }

/**
 * Completes a scroll that was started with Home or End. The browser only scrolls to the estimated position. While text
 * is loaded, it stops even earlier, or does not scroll at all.
 */
export function useEndKeyScroll(
  getArea: () => ScrollArea | undefined,
  isAudioPlaying: () => boolean,
): EndKeyScroll {
  let wantedEnd: TextEnd | undefined
  const resetWantedEndSoon = debounce(() => (wantedEnd = undefined), KEY_SCROLL_DELAY)
  onScopeDispose(() => resetWantedEndSoon.cancel())

  return {
    getWantedEnd: () => wantedEnd,
    handleInput(event) {
      // While the narration plays, the text returns to the spoken line, so a scroll to the end must not be completed.
      const canScrollToEnd = event instanceof KeyboardEvent && isKeyForPage(event) && !isAudioPlaying()
      wantedEnd = canScrollToEnd ? textEndsByKey[event.key] : undefined
      resetWantedEndSoon()
    },
    keepWantedEnd: resetWantedEndSoon,
    completeScroll() {
      const area = getArea()
      if (!area || !wantedEnd) return
      const isEndReached = wantedEnd === 'first' ? area.getScrollTop() <= 0 : area.isAtEnd()
      if (isEndReached) return
      const top = wantedEnd === 'first' ? 0 : area.element.scrollHeight
      // `area.scrollTo` is not used, because this must still count as a scroll of the user.
      area.element.scrollTo({ top, behavior: 'instant' })
    },
  }
}
