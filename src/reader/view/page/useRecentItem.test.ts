import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useRecentItem } from '@/reader/view/page/useRecentItem'

type Page = ReturnType<typeof useRecentItem>

test.each([
  ['with text is', 'Once', false, 1],
  ['that was closed before its text had loaded is', '', true, 1],
  ['that could not be loaded offline is not', '', false, 0],
])('a book %s added to the recent items', async (_title, text, isOnline, added) => {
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
  let page!: Page
  const view = defineComponent(() => {
    page = useRecentItem()
    return () => null
  })
  const { unmount } = await mountForTest(view, { store })
  page.startOpening('fox')
  page.finishOpening()
  unmount()
  expect(addRecentItem).toHaveBeenCalledTimes(added)
  expect(setLastRecentItem).toHaveBeenCalledTimes(1 - added)
})
