import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useRecentItem } from '@/reader/view/page/useRecentItem'

type Page = ReturnType<typeof useRecentItem>

test.each([
  { name: 'was read', text: 'Once', isOnline: false, added: 1 },
  { name: 'was left before its text came', text: '', isOnline: true, added: 1 },
  { name: 'could not be opened without a network', text: '', isOnline: false, added: 0 },
])('a book that $name', async ({ text, isOnline, added }) => {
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
