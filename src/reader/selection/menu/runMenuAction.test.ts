import type { Router } from 'vue-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import { addBookmark } from '@/reader/selection/menu/addBookmark'
import { menuControls } from '@/reader/selection/menu/menuControls'
import { runMenuAction } from '@/reader/selection/menu/runMenuAction'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

const shown = vi.fn()
const act = vi.fn()
const deleted = vi.fn()

function createSelection({ isGuest = false, isStored = true } = {}) {
  const tell = async (_store: unknown, toaster: { text?: string; name?: string }) =>
    void shown(toaster.text ?? toaster.name)
  const store = createStoreForTest({
    BookmarkStore: {
      getters: { getBookmarksByBlockId: () => () => [{ id: 'old' }] as never },
      actions: {
        addBookmarkByLocator: async () => ({ ok: isStored }) as never,
        deleteBookmark: async (_store, { bookmark }) => deleted(bookmark.id) as never,
      },
    },
    ManagePopupStore: { actions: { openPopup: tell, openToaster: tell, openErrorToaster: tell } },
    UserStore: { getters: { isGuestUser: () => isGuest } },
  })
  const locator = deserialize('3.4.9') as InTextRangeLocator
  return { store, router: {} as Router, bookId: 'book', locator }
}

const item = (disableIcon: boolean) => ({ disableIcon }) as Parameters<typeof runMenuAction>[1]

beforeEach(async () => {
  LocalizationService.setContext(createTranslationRuntime())
  await LocalizationService.loadFullEnglish()
  for (const mock of [shown, act, deleted]) mock.mockReset()
})

test.each([
  ['a guest is asked to sign in', 'BookmarkControl', true, true, 'Connect'],
  ['a guest can copy', 'CopyTextControl', true, false, undefined],
  ['too much is explained', 'CopyTextControl', true, true, 'Max 20 paragraphs can be copied at a time'],
  [
    'so is a bookmark on two paragraphs',
    'BookmarkControl',
    false,
    true,
    'A bookmark could be created for 1 paragraph maximum at a time',
  ],
] as const)('%s', async (_name, control, isGuest, disableIcon, text) => {
  await runMenuAction(menuControls[control], item(disableIcon), createSelection({ isGuest }), act)
  expect(shown.mock.calls.flat()).toEqual(text ? [text] : [])
  expect(act).toHaveBeenCalledTimes(text ? 0 : 1)
})

test('a failure is told', async () => {
  act.mockRejectedValue(new Error('no'))
  await runMenuAction(menuControls.HighlightControl, item(false), createSelection(), act)
  expect(shown).toHaveBeenCalledExactlyOnceWith('Oops! Something went wrong with Annotations')
})

test('a new bookmark takes the place of the old one once it is stored', async () => {
  await addBookmark(createSelection({ isStored: false }))
  expect(deleted).not.toHaveBeenCalled()
  expect(shown).toHaveBeenLastCalledWith('Oops! Something went wrong with adding your bookmark')
  await addBookmark(createSelection())
  expect(deleted).toHaveBeenCalledExactlyOnceWith('old')
  expect(shown).toHaveBeenLastCalledWith('Bookmark is added')
})
