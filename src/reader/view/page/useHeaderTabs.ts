import { nextTick, ref } from 'vue'
import { useAppStore } from '@/core/readerStore'

const nextFrame = (): Promise<number> => new Promise(requestAnimationFrame)

/** Which tab of the publication's header is open; the text behind the others keeps its place. */
export function useHeaderTabs() {
  const { getters } = useAppStore()
  const isBookTabActive = ref(true)
  const isTabChanging = ref(false)
  let bookTop = 0

  const findScrollElement = (): HTMLElement | null => getters['PublicationStore/getScrollElement']()

  async function changeTab(isBookTab: boolean): Promise<void> {
    // The header says so whenever it comes into the text; marking a change would style every paragraph anew.
    if (isBookTab && isBookTabActive.value) return
    isTabChanging.value = true
    const isOtherView = isBookTabActive.value !== isBookTab
    if (isOtherView && !isBookTab) bookTop = findScrollElement()?.scrollTop ?? 0
    isBookTabActive.value = isBookTab
    await nextTick()
    await nextFrame()
    // A narration that starts from the header goes to its own place.
    const scroller = getters['PlaybackStore/getIsTriggeredFromMeta'] ? null : findScrollElement()
    if (isOtherView && scroller) scroller.scrollTop = bookTop
    await nextFrame()
    isTabChanging.value = false
  }

  return { isBookTabActive, isTabChanging, changeTab }
}
