/** What scrolls the list: the page, or an element of it. */
export interface ScrollArea {
  element: HTMLElement
  /** Receives the scroll events. */
  target: Window | HTMLElement
  getTop: () => number
  /** Where it begins on the screen: the page around an element may scroll too. */
  getScreenTop: () => number
  scrollTo: (top: number) => void
  /** Whether it can be scrolled no further down. */
  isAtEnd: () => boolean
  /** Tells once whether the page stands where `scrollTo` has put it; then the event is not the reader's. */
  takeOwnScroll: () => boolean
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
    target: isPage ? window : element,
    getTop: () => element.scrollTop,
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
    takeOwnScroll() {
      const isOwn = !isMovedByReader && (knownTop === undefined || element.scrollTop === knownTop)
      isMovedByReader = false
      knownTop = element.scrollTop
      return isOwn
    },
  }
}
