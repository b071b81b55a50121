import { expect, test } from 'vitest'
import { nextTick, reactive } from 'vue'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import { escapeText } from '@/core/SafeMarkup'
import { mountForTest } from '@/layouts/mountForTest'
import BookNotDownloadedPopup from '@/reader/opening/BookNotDownloadedPopup.vue'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'

test.each([
  ['while the popup is open', 0],
  ['before the popup opens', 1],
])(
  'if requests can be repeated %s, the book is loaded again each time, and the popup closes when the text arrives',
  async (_title, firstRound) => {
    const items = reactive<ParagraphItem[]>([{ id: 'para_1', index: 0, paraNum: 1, words: 2, paragraph: '' }])
    const connection = reactive({ round: firstRound })
    let reloads = 0
    const store = createStoreForTest({
      ManagePopupStore,
      ContextStore: {
        getters: { isOnline: () => connection.round > 0, getRetryRound: () => connection.round },
      },
      OpenParameterStore: { mutations: { requestReload: () => void (reloads += 1) } },
      PublicationStore: { getters: { getParagraphItems: () => items } },
    })
    let closings = 0
    await mountForTest(BookNotDownloadedPopup, { store, props: { onPopupEvent: () => (closings += 1) } })
    connection.round = 1
    await expect.poll(() => reloads).toBe(1)
    connection.round = 0
    await nextTick()
    expect(reloads).toBe(1)
    connection.round = 2
    await expect.poll(() => reloads).toBe(2)
    expect(closings).toBe(0)
    items[0]!.paragraph = escapeText('It rained.')
    await expect.poll(() => closings).toBe(1)
  },
)
