import { expect, test } from 'vitest'
import { createTestStore } from '@/core/createTestStore'
import { mountForTest } from '@/layouts/mountForTest'
import { useHeaderTabs } from '@/reader/view/page/useHeaderTabs'

test('the reader comes back from another tab to the same place', async () => {
  const scroller = document.body.appendChild(document.createElement('div'))
  const text = scroller.appendChild(document.createElement('p'))
  scroller.style.cssText = 'height: 100px; overflow: auto'
  text.style.height = '1000px'
  const store = createTestStore({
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
