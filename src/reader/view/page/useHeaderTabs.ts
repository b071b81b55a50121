import { nextTick, ref } from 'vue'
import { useAppStore } from '@/core/readerStore'

const whenNextFrame = (): Promise<number> => new Promise(requestAnimationFrame)

/**
 * Switches between the text and the other tabs of the book header. When the text is shown again, it has the same scroll
 * position as before.
 */
export function useHeaderTabs() {
  const { getters } = useAppStore()
  const isBookTabActive = ref(true)
  const isTabChanging = ref(false)
  let textScrollTop = 0

  const findScrollElement = (): HTMLElement | null => getters['PublicationStore/getScrollElement']()

  async function changeTab(isBookTab: boolean): Promise<void> {
    // The header also reports its first tab each time it is rendered. Without this check, `isTabChanging` would change
    // a class of the page, and the browser would have to calculate the styles of all paragraphs again.
    if (isBookTab && isBookTabActive.value) return
    isTabChanging.value = true
    const isTextToggled = isBookTabActive.value !== isBookTab
    if (isTextToggled && !isBookTab) textScrollTop = findScrollElement()?.scrollTop ?? 0
    isBookTabActive.value = isBookTab
    await nextTick()
    await whenNextFrame()
    // If the user has clicked play in the header, the text scrolls to the first narrated paragraph instead.
    const scroller = getters['PlaybackStore/getIsTriggeredFromMeta'] ? null : findScrollElement()
    if (isTextToggled && scroller) scroller.scrollTop = textScrollTop
    await whenNextFrame()
    isTabChanging.value = false
  }

  return { isBookTabActive, isTabChanging, changeTab }
}
