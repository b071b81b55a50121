import { ClientNodeContext } from '@/platform/ClientNodeContext'

const getScrollElement = (): Element =>
  document.querySelector('.managepublication-scroll') ??
  document.querySelector('.publication-scroll') ??
  document.documentElement

/**
 * Stops the page from scrolling while something covers it. If this hides a scroll bar, its width remains empty, so that
 * the page does not move.
 */
export function setScrollLock(isLocked: boolean): void {
  const scrollElement = getScrollElement()
  scrollElement.classList.remove('body-overflow', 'body-overflow-padding')
  if (!isLocked) return
  const { isDevice, isAndroidBrowser, isIosBrowser } = ClientNodeContext
  const hasScrollBar =
    !isDevice && !isAndroidBrowser && !isIosBrowser && scrollElement.scrollHeight > scrollElement.clientHeight
  scrollElement.classList.add(hasScrollBar ? 'body-overflow-padding' : 'body-overflow')
}
