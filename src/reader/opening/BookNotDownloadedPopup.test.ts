import { expect, test } from 'vitest'
import { nextTick, reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { escapeText } from '@/core/SafeMarkup'
import { mountForTest } from '@/layouts/mountForTest'
import BookNotDownloadedPopup from '@/reader/opening/BookNotDownloadedPopup.vue'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'

test.each([
  ['while the popup is open', false],
  ['before the popup opens', true],
])(
  'if the device is online again %s, the book is loaded again once, and the popup closes when the text arrives',
  async (_title, isOnline) => {
    const items = reactive<ParagraphItem[]>([{ id: 'para_1', index: 0, paraNum: 1, words: 2, paragraph: '' }])
    const connection = reactive({ isOnline })
    let reloads = 0
    const store = createStoreForTest({
      ManagePopupStore,
      ContextStore: { getters: { isOnline: () => connection.isOnline } },
      OpenParameterStore: { mutations: { requestReload: () => void (reloads += 1) } },
      PublicationStore: { getters: { getParagraphItems: () => items } },
    })
    let closings = 0
    await mountForTest(BookNotDownloadedPopup, { store, props: { onPopupEvent: () => (closings += 1) } })
    connection.isOnline = true
    await expect.poll(() => reloads).toBe(1)
    // A request for a missing book also makes `isOnline` false for a moment. That must not reload the book again.
    connection.isOnline = false
    await nextTick()
    connection.isOnline = true
    await nextTick()
    expect(reloads).toBe(1)
    expect(closings).toBe(0)
    items[0]!.paragraph = escapeText('It rained.')
    await expect.poll(() => closings).toBe(1)
  },
)
