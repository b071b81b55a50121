import { expect, test } from 'vitest'
import { reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import BookNotDownloadedPopup from '@/reader/opening/BookNotDownloadedPopup.vue'

test('with the network back the text is asked for again, and the popup goes when it comes', async () => {
  const items = reactive([{ id: 'para_1', index: 0, paraNum: 1, words: 2, paragraph: '' }])
  const network = reactive({ isOnline: false })
  let requests = 0
  const store = createStoreForTest({
    ManagePopupStore,
    ContextStore: { getters: { isOnline: () => network.isOnline } },
    OpenParameterStore: { mutations: { requestReload: () => void (requests += 1) } },
    PublicationStore: { getters: { getParagraphItems: () => items } },
  })
  let closings = 0
  await mountForTest(BookNotDownloadedPopup, { store, props: { onPopupEvent: () => (closings += 1) } })
  network.isOnline = true
  await expect.poll(() => requests).toBe(1)
  expect(closings).toBe(0)
  items[0]!.paragraph = 'It rained.'
  await expect.poll(() => closings).toBe(1)
})
