/** The element in which the list scrolls: the page, or an element of the page. */
export interface ScrollArea {
  element: HTMLElement
  /** Receives the scroll events. */
  eventTarget: Window | HTMLElement
  getScrollTop: () => number
  /** Returns the top of the area in the window, in px. It can change, because the page around an element can scroll. */
  getScreenTop: () => number
  scrollTo: (top: number) => void
  /** Returns whether the area is scrolled to its lower end. */
  isAtEnd: () => boolean
  /** Returns whether the user has scrolled since the last call. Scrolling with `scrollTo` does not count. */
  consumeUserScroll: () => boolean
}

export function createScrollArea(selector: string): ScrollArea {
  const element = document.querySelector<HTMLElement>(selector)
  if (!element) throw new Error(`There is no element to scroll: ${selector}`)
  /**
   * Undefined until the first call of `scrollTo` or `consumeUserScroll`. Reading the scroll position earlier would make
   * the browser lay out a page that is not complete.
   */
  let lastScrollTop: number | undefined
  let hasUserScrolled = false
  const isPage = selector === 'html'
  return {
    element,
    eventTarget: isPage ? window : element,
    getScrollTop: () => element.scrollTop,
    getScreenTop: () => (isPage ? 0 : element.getBoundingClientRect().top),
    scrollTo(top) {
      // The browser can send a single event for the user's scroll and the one below. So the user's must be checked
      // first.
      hasUserScrolled ||= lastScrollTop !== undefined && element.scrollTop !== lastScrollTop
      element.scrollTo({ top, behavior: 'instant' })
      // This can differ from `top`, because the browser rounds it and limits it to the height of the page.
      lastScrollTop = element.scrollTop
    },
    // The tolerance is necessary because browsers round these values.
    isAtEnd: () => element.scrollTop + element.clientHeight > element.scrollHeight - 2,
    consumeUserScroll() {
      const isByUser = hasUserScrolled || (lastScrollTop !== undefined && element.scrollTop !== lastScrollTop)
      hasUserScrolled = false
      lastScrollTop = element.scrollTop
      return isByUser
    },
  }
}
