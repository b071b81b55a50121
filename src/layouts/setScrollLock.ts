import { ClientNodeContext } from '@/platform/ClientNodeContext'

const findScroller = (): Element =>
  document.querySelector('.managepublication-scroll') ??
  document.querySelector('.publication-scroll') ??
  document.documentElement

/** Holds the page behind a full view still; where a scroll bar goes away, its room stays. */
export function setScrollLock(isLocked: boolean): void {
  const scroller = findScroller()
  scroller.classList.remove('body-overflow', 'body-overflow-padding')
  if (!isLocked) return
  const { isDevice, isAndroidBrowser, isIosBrowser } = ClientNodeContext
  const hasScrollBar =
    !isDevice && !isAndroidBrowser && !isIosBrowser && scroller.scrollHeight > scroller.clientHeight
  scroller.classList.add(hasScrollBar ? 'body-overflow-padding' : 'body-overflow')
}
