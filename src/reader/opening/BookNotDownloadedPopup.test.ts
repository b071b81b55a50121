import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import BookNotDownloadedPopup from '@/reader/opening/BookNotDownloadedPopup.vue'

test('the popup goes when the text comes after all', async () => {
  const items = reactive([{ id: 'para_1', index: 0, paraNum: 1, words: 2, paragraph: '' }])
  const store = createStoreForTest({
    ManagePopupStore,
    PublicationStore: { getters: { getParagraphItems: () => items } },
  })
  let closings = 0
  await mountForTest(BookNotDownloadedPopup, { store, props: { onPopupEvent: () => (closings += 1) } })
  expect(closings).toBe(0)
  items[0]!.paragraph = 'It rained.'
  await expect.poll(() => closings).toBe(1)
})
