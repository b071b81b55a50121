import { expect, test } from 'vitest'
import { h, ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { openBookForTest } from '@/reader/narration/openBookForTest'
import { useHeaderTabs } from '@/reader/view/page/useHeaderTabs'
import BookScroll from '@/reader/view/scroll/BookScroll.vue'

test('the text keeps its scroll position while another tab of the book header is open', async () => {
  const scroller = document.body.appendChild(document.createElement('div'))
  const text = scroller.appendChild(document.createElement('p'))
  scroller.style.cssText = 'height: 100px; overflow: auto'
  text.style.height = '1000px'
  const store = createStoreForTest({
    PlaybackStore: { getters: { getIsTriggeredFromMeta: () => false } },
    PublicationStore: { getters: { getScrollElement: () => () => scroller } },
  })
  let tabs: ReturnType<typeof useHeaderTabs> | undefined
  const setup = () => {
    tabs = useHeaderTabs()
    return () => null
  }
  const { unmount } = await mountForTest({ setup }, { store })

  scroller.scrollTop = 250
  const leaving = tabs?.changeTab(false)
  text.style.height = '10px'
  await leaving
  text.style.height = '1000px'
  await tabs?.changeTab(true)
  expect(scroller.scrollTop).toBe(250)
  unmount()
  scroller.remove()
})

test('a link to a paragraph shows the text if another tab of the book header is open', async () => {
  const { store } = await openBookForTest({ words: 3000 })
  store.commit('PublicationStore/setTransitionOver', true)
  store.commit('PublicationStore/setIsScrollStabled', true)
  const isBookTabActive = ref(false)
  const setActive = (isActive: boolean) => (isBookTabActive.value = isActive)
  const render = () =>
    h(BookScroll, { isBookTabActive: isBookTabActive.value, 'onUpdate:isBookTabActive': setActive })
  const { unmount } = await mountForTest({ render }, { store })
  const getTop = () => document.getElementById('para_30')?.getBoundingClientRect().top
  await expect.poll(() => document.querySelector('.item')).not.toBeNull()

  setActive(false)
  await expect.poll(() => document.querySelector('.item.is-not-active')).not.toBeNull()
  store.commit('OpenParameterStore/changeParaId', 'para_30')
  await expect.poll(getTop).toBeCloseTo(0, 0)
  expect(document.getElementById('para_30')?.offsetHeight).toBeGreaterThan(0)
  unmount()
})
