import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useRecentItem } from '@/reader/view/page/useRecentItem'

type RecentItem = ReturnType<typeof useRecentItem>

test.each([
  ['whose text is loaded', 1, 'Once', false],
  ['that is closed before its text is loaded', 1, '', true],
  ['that cannot be loaded offline', 0, '', false],
])('a book %s is added to the recent items %i times', async (_title, times, text, isOnline) => {
  const addRecentItem = vi.fn(async () => undefined)
  const setLastRecentItem = vi.fn()
  const store = createStoreForTest({
    ContextStore: { getters: { appModeGetter: () => 'reader', isOnline: () => isOnline } },
    PublicationStore: { getters: { getParagraphItems: () => [{ paragraph: text }] as never } },
    RecentBookStore: {
      mutations: { setLastRecentItem },
      actions: { addRecentItem, updateRecentBookItems: async () => undefined },
    },
  })
  let recentItem!: RecentItem
  const view = defineComponent(() => {
    recentItem = useRecentItem()
    return () => null
  })
  const { unmount } = await mountForTest(view, { store })
  recentItem.startOpening('fox')
  recentItem.addOpenedPublication()
  unmount()
  expect(addRecentItem).toHaveBeenCalledTimes(times)
  expect(setLastRecentItem).toHaveBeenCalledTimes(1 - times)
})
