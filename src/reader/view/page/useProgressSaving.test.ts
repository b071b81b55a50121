import { expect, test, vi } from 'vitest'
import { nextTick, shallowRef } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useProgressSaving } from '@/reader/view/page/useProgressSaving'

test('the progress in a book is saved immediately when the page is hidden, and when the book closes', async () => {
  const isHidden = shallowRef(false)
  const save = vi.fn(async () => undefined)
  const store = createStoreForTest({
    ContextStore: { getters: { isWebBackground: () => isHidden.value } },
    OpenParameterStore: { getters: { getPublicationType: () => 'Book' } },
    ProgressStore: {
      getters: { isEmptyReadingPosition: () => () => false },
      actions: { saveUserActivity: save },
    },
  })
  const setup = () => {
    useProgressSaving('fox')
    return () => null
  }
  const { unmount } = await mountForTest({ setup }, { store })
  isHidden.value = true
  await nextTick()
  const request = { publicationId: 'fox', type: 'Book', isUrgent: true }
  expect(save).toHaveBeenCalledExactlyOnceWith(expect.anything(), request)
  unmount()
  expect(save).toHaveBeenCalledTimes(2)
})
