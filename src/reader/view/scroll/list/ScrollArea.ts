/** What scrolls the list: the page, or an element of it. */
export interface ScrollArea {
  element: HTMLElement
  /** Receives the scroll events. */
  eventTarget: Window | HTMLElement
  getScrollTop: () => number
  /** Where it begins on the screen: the page around an element may scroll too. */
  getScreenTop: () => number
  scrollTo: (top: number) => void
  /** Whether it can be scrolled no further down. */
  isAtEnd: () => boolean
  /** Returns whether the user has scrolled since the last call, and not only `scrollTo`. */
  checkForUserScroll: () => boolean
}

export function createScrollArea(selector: string): ScrollArea {
  const element = document.querySelector<HTMLElement>(selector)
  if (!element) throw new Error(`Nothing scrolls at ${selector}`)
  /** Unknown until something was placed: asking would have the page laid out while it is built. */
  let knownTop: number | undefined
  let isMovedByReader = false
  const isPage = selector === 'html'
  return {
    element,
    eventTarget: isPage ? window : element,
    getScrollTop: () => element.scrollTop,
    getScreenTop: () => (isPage ? 0 : element.getBoundingClientRect().top),
    scrollTo(top) {
      // One event tells of his scroll and of this one.
      isMovedByReader ||= knownTop !== undefined && element.scrollTop !== knownTop
      element.scrollTo({ top, behavior: 'instant' })
      // Browsers round it and keep it inside the page.
      knownTop = element.scrollTop
    },
    // Browsers round both.
    isAtEnd: () => element.scrollTop + element.clientHeight > element.scrollHeight - 2,
    checkForUserScroll() {
      const isByUser = isMovedByReader || (knownTop !== undefined && element.scrollTop !== knownTop)
      isMovedByReader = false
      knownTop = element.scrollTop
      return isByUser
    },
  }
}
