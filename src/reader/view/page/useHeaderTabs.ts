import { nextTick, ref } from 'vue'
import { useAppStore } from '@/core/store'

const nextFrame = (): Promise<number> => new Promise(requestAnimationFrame)

/** Which tab of the publication's header is open; the text behind the others keeps its place. */
export function useHeaderTabs() {
  const { getters } = useAppStore()
  const isBookTabActive = ref(true)
  const isTabChanging = ref(false)

  async function keepScrollPosition(): Promise<void> {
    const selector = getters['PublicationStore/getScrollAreaSelector']
    const top = document.querySelector(selector)?.scrollTop
    await nextTick()
    await nextFrame()
    const area = document.querySelector(selector)
    if (area && top !== undefined) area.scrollTop = top
  }

  async function changeTab(isBookTab: boolean): Promise<void> {
    isTabChanging.value = true
    if (isBookTabActive.value && !isBookTab) void keepScrollPosition()
    isBookTabActive.value = isBookTab
    await nextTick()
    await nextFrame()
    await nextFrame()
    isTabChanging.value = false
  }

  return { isBookTabActive, isTabChanging, changeTab }
}
