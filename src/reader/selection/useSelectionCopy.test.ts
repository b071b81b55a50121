import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { useSelectionCopy } from '@/reader/selection/useSelectionCopy'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

test.each([
  ['copies the selected text with its source', '<span class="book-text-selection">fox</span>', true],
  ['leaves copying to the browser after the text was deselected', 'fox', false],
])('the keyboard shortcut %s', async (_title, markup, isHandled) => {
  const copySelectedText = vi.fn(async () => true)
  const store = createStoreForTest({
    MaterialsStore: {
      getters: {
        getSelectedLocator: () => new InTextRangeLocator(new InTextLocator(1, 0), new InTextLocator(1, 3)),
      },
    },
    TextCopyStore: { actions: { copySelectedText, getShortenLink: async () => '' } },
  })
  const text = document.createElement('div')
  text.innerHTML = markup
  const shortcut = new KeyboardEvent('keydown', { cancelable: true })
  const selection = { removeFinishedSelectionAndMenu: () => undefined }
  const setup = () => {
    const handleCopyShortcut = useSelectionCopy(ref(text), selection as never)
    void handleCopyShortcut(shortcut)
    return () => null
  }
  await mountForTest({ setup }, { store })
  expect(shortcut.defaultPrevented).toBe(isHandled)
  await expect.poll(() => copySelectedText.mock.calls).toHaveLength(isHandled ? 1 : 0)
})
