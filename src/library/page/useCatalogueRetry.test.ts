import { expect, test, vi } from 'vitest'
import { defineComponent, nextTick, reactive } from 'vue'
import { mountForTest } from '@/layouts/mountForTest'
import { createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { useCatalogueRetry } from '@/library/page/useCatalogueRetry'

test('new books and texts about categories that could not be loaded are loaded when failed requests are repeated', async () => {
  vi.spyOn(LibraryStoreService, 'loadStoreData').mockResolvedValue([])
  const loadNewBooks = vi.spyOn(LibraryStoreService, 'getNewBookIds').mockResolvedValue(['7'])
  const novels = { category: 'Novels', image: '', description: '', quotes: [] }
  vi.spyOn(LibraryStoreService, 'loadPublicationCategoryInfo').mockResolvedValue([novels])
  const state = reactive({ retryRound: 1 })
  const store = createCardStoreForTest(state)
  const view = defineComponent(() => {
    useCatalogueRetry()
    return () => null
  })
  await mountForTest(view, { store })
  state.retryRound += 1
  await expect.poll(() => store.getters['LibraryStore/getNewBookIds']).toEqual(['7'])
  await expect.poll(() => store.getters['LibraryStore/hasCategoryInfo']).toBe(true)
  state.retryRound += 1
  await nextTick()
  expect(loadNewBooks).toHaveBeenCalledOnce()
})
