import { expect, test } from 'vitest'
import { nextTick, reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import BookNotDownloadedPopup from '@/reader/opening/BookNotDownloadedPopup.vue'

test.each([
  ['since', false],
  ['before', true],
])(
  'with the network back %s it is shown, it asks for the text once more and goes when that comes',
  async (_when, isOnline) => {
    const items = reactive([{ id: 'para_1', index: 0, paraNum: 1, words: 2, paragraph: '' }])
    const network = reactive({ isOnline })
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
    // As when the book is missing.
    network.isOnline = false
    await nextTick()
    network.isOnline = true
    await nextTick()
    expect(requests).toBe(1)
    expect(closings).toBe(0)
    items[0]!.paragraph = 'It rained.'
    await expect.poll(() => closings).toBe(1)
  },
)
