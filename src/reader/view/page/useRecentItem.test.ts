import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useRecentItem } from '@/reader/view/page/useRecentItem'

type Page = ReturnType<typeof useRecentItem>

test.each<[string, (page: Page) => unknown, added: number]>([
  ['was read', (page) => page.add(), 1],
  ['was left before its text came', () => undefined, 1],
  ['could not be opened', (page) => page.fail(), 0],
  ['came after a failure', (page) => [page.fail(), page.add()], 1],
])('a book that %s', async (_, happen, added) => {
  const addRecentItem = vi.fn(async () => undefined)
  const setLastRecentItem = vi.fn()
  const store = createStoreForTest({
    ContextStore: { getters: { appModeGetter: () => 'reader' } },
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
  page.begin('fox')
  happen(page)
  unmount()
  expect(addRecentItem).toHaveBeenCalledTimes(added)
  expect(setLastRecentItem).toHaveBeenCalledTimes(1 - added)
})
