/*
 * Tests what a click on a menu entry leads to, using the real entries and English messages but a
 * store with stubbed actions. Popups and toasters all report to `showMessage`, so a test can check
 * the exact messages a user would get. The mocks are shared by all tests and reset before each
 * one, while `createContext` builds a new store for each call.
 */
import type { Router } from 'vue-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createTranslationRuntime } from '@/i18n/createTranslationRuntime'
import { LocalizationService } from '@/i18n/LocalizationService'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { addBookmark } from '@/reader/selection/menu/addBookmark'
import { menuControls } from '@/reader/selection/menu/menuControls'
import { runMenuAction } from '@/reader/selection/menu/runMenuAction'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Called with the text of a toaster or the name of a popup. */
const showMessage = vi.fn()
const action = vi.fn()
const deleteBookmark = vi.fn()

function createContext({ isGuest = false, isSaved = true } = {}) {
  // A toaster is recorded by its text and a popup by its name, so one mock covers both.
  const show = async (_store: unknown, toaster: { text?: string; name?: string }) =>
    void showMessage(toaster.text ?? toaster.name)
  const store = createStoreForTest({
    BookmarkStore: {
      getters: { getBookmarksByBlockId: () => () => [{ id: 'old' }] as never },
      actions: {
        // `isSaved` decides whether saving a bookmark is reported as successful.
        addBookmarkByLocator: async () => ({ ok: isSaved }) as never,
        deleteBookmark: async (_store, { bookmark }) => deleteBookmark(bookmark.id) as never,
      },
    },
    ManagePopupStore: { actions: { openPopup: show, openToaster: show, openErrorToaster: show } },
    PlaybackStore: { actions: { pause: async () => undefined } },
    UserStore: { getters: { isGuestUser: () => isGuest } },
  })
  const locator = deserialize('3.4.9') as InTextRangeLocator
  return { store, router: {} as Router, bookId: 'book', locator }
}

/**
 * The cast is enough because `runMenuAction` reads only `disableIcon` from the item.
 */
const createItem = (disableIcon: boolean) => ({ disableIcon }) as Parameters<typeof runMenuAction>[1]

beforeEach(async () => {
  LocalizationService.setContext(createTranslationRuntime())
  await LocalizationService.loadAllEnglishMessages()
  // `mockReset` also removes behaviour, such as the rejection that a test gives to `action`.
  for (const mock of [showMessage, action, deleteBookmark]) mock.mockReset()
})

// The columns are title, entry, guest, `disableIcon` and expected message. In the first case both
// obstacles apply, and the sign-in popup must win. Without a message, the action must run.
test.each([
  ['a guest who adds a bookmark is asked to sign in', 'BookmarkControl', true, true, 'Connect'],
  ['a guest can copy text', 'CopyTextControl', true, false, undefined],
  [
    'copying too much text shows the limit',
    'CopyTextControl',
    true,
    true,
    'Max 20 paragraphs can be copied at a time',
  ],
  [
    'adding a bookmark for two paragraphs shows the limit',
    'BookmarkControl',
    false,
    true,
    'A bookmark could be created for 1 paragraph maximum at a time',
  ],
] as const)(
  'a menu entry runs its action or explains why it is not possible: %s',
  async (_title, control, isGuest, disableIcon, text) => {
    // `action` takes the place of the entry's own `run`, so only the checks around it are tested.
    await runMenuAction(menuControls[control], createItem(disableIcon), createContext({ isGuest }), action)
    // Comparing the whole list also fails if a second message appears.
    expect(showMessage.mock.calls.flat()).toEqual(text ? [text] : [])
    expect(action).toHaveBeenCalledTimes(text ? 0 : 1)
  },
)

test('a failed action shows the message of its entry', async () => {
  action.mockRejectedValue(new Error('no'))
  await runMenuAction(menuControls.HighlightControl, createItem(false), createContext(), action)
  expect(showMessage).toHaveBeenCalledExactlyOnceWith('Oops! Something went wrong with Annotations')
})

test('the menu entry "Edit" opens the existing note, not a new one', async () => {
  // Without `indexDB`, `openNoteEditor` would open the usage suggestion instead of the editor.
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    filesystem: true,
    indexDB: true,
    hasTouchEvents: false,
  })
  const annotation = { id: 'note' }
  const context = createContext()
  // The listener sees every action, including the pause of the playback, so it filters by type.
  // Here, `action` records the payload of the popup.
  context.store.subscribeAction({
    before: ({ type, payload }) => type === 'ManagePopupStore/openPopup' && action(payload),
  })
  await menuControls.EditAnnotationControl.run(context, { annotation } as never)
  const popupContext = expect.objectContaining({ annotation })
  expect(action).toHaveBeenCalledExactlyOnceWith({ name: 'CreateAnnotationPopup', popupContext })
})

test('a new bookmark replaces the old one only after it has been saved', async () => {
  // The block already has the bookmark "old". A failed save must leave it in place, and only the
  // successful second call may delete it.
  await addBookmark(createContext({ isSaved: false }))
  expect(deleteBookmark).not.toHaveBeenCalled()
  expect(showMessage).toHaveBeenLastCalledWith('Oops! Something went wrong with adding your bookmark')
  await addBookmark(createContext())
  expect(deleteBookmark).toHaveBeenCalledExactlyOnceWith('old')
  expect(showMessage).toHaveBeenLastCalledWith('Bookmark is added')
})
