/*
 * Mounts the dictionary popup in a browser and follows an edited definition from the editor to a
 * saved note. The stores for the edited text and for open popups are real, apart from the error
 * toaster, while the other stores are reduced to stubs. The test discards one edit, then saves
 * another, where the first attempt fails and the second succeeds. At the end, it checks that
 * unmounting the popup clears the text.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { LookupTabIds } from '@/core/constants/materials/LookupTabIds'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createEmptyExploreData } from '@/dictionary/lookup/ExploreData'
import DictionaryPopup from '@/dictionary/popup/DictionaryPopup.vue'
import { WikiService } from '@/dictionary/WikiService'
import { WikiStore } from '@/dictionary/WikiStore'
import { mountForTest } from '@/layouts/mountForTest'
import { deserialize, type InTextRangeLocator } from '@/reader/text/LocatorModel'

test('the text that the user edits in the dictionary is saved as a note, and does not appear for the next word', async () => {
  vi.spyOn(WikiService, 'getExploreDefinition').mockResolvedValue({ term: 'oak', meaning: 'A tree' })
  // The parameters are declared so that the recorded calls have a typed second item, the payload,
  // which is checked at the end.
  const processAddAnnotation = vi.fn(async (_store: unknown, _values: unknown) => undefined)
  const openErrorToaster = vi.fn(async () => undefined)
  const locator = deserialize('1.0.3') as InTextRangeLocator
  const store = createStoreForTest({
    WikiStore,
    AnnotationsStore: { actions: { processAddAnnotation } },
    BookStore: {
      getters: { getBookLanguage: () => 'en', getTextWithContextByLocators: () => () => ({ text: 'oak' }) },
    },
    CategoriesStore: { actions: { createDictionaryCategory: async () => 9001 } },
    ContextStore: { getters: { isOnline: () => true, isPollyEnabled: () => false } },
    ManagePopupStore: {
      ...ManagePopupStore,
      actions: { ...ManagePopupStore.actions, openErrorToaster },
    },
    MaterialsStore: { getters: { getSelectedLocator: () => locator } },
    MediaDetectorStore: { getters: { mediaSize: () => ({ narrow: false, wide: true }) as never } },
    OpenParameterStore: { getters: { getPublicationId: () => 'b' } },
    PlaybackStore: { getters: { isHighlightPlaying: () => false } },
    PublicationStore: { getters: { isElementVoiced: () => () => false } },
    ReadingSettingsStore: {
      getters: {
        getFontSize: () => 100,
        getReadingSettingsView: () => ({ dictionaryMode: true, wikiMode: false }) as never,
        getWrappingReadingSettingsStyles: () => [],
      },
      actions: { clearSelection: async () => undefined },
    },
    UserStore: { getters: { isGuestUser: () => false } },
  })
  const language = { language: 'es', name: 'Spanish' }
  store.commit('WikiStore/updateTranslateSetting', language)
  store.commit('WikiStore/setCurrentText', 'oak')
  const word = { term: 'oak', sentence: 'An oak.', sentenceLanguage: 'en', translatorLanguage: language }
  // The order of the spreads matters: the values of `word` must replace the empty defaults.
  store.commit('WikiStore/setExploreData', { ...createEmptyExploreData(), ...word })
  const name = PopupNames.DICTIONARY_POPUP
  await store.dispatch('ManagePopupStore/openPopup', { name, popupContext: {} })
  const { unmount } = await mountForTest(DictionaryPopup, { store })
  const getEditedText = () => store.getters['WikiStore/getEditorContentById'](LookupTabIds.EXPLORE)
  const editText = async (text: string): Promise<void> => {
    await userEvent.click(page.getByRole('button', { name: 'Edit' }))
    // The definition must be in the editor before it is overwritten. In the second round, this
    // also shows that the discarded text has given way to the original definition.
    await expect.poll(() => document.querySelector('.ql-editor')?.textContent).toContain('A tree')
    document.querySelector('.ql-editor p:last-child')!.textContent = text
    // The editor notices the changed DOM with a delay, so the next click has to wait until the
    // store has the text.
    await expect.poll(getEditedText).toContain(text)
  }
  await editText('A discarded text')
  await userEvent.click(page.getByRole('button', { name: 'Cancel' }))
  // Cancelling leaves an empty string, whereas unmounting leaves null.
  expect(getEditedText()).toBe('')
  await editText('My tree')

  // Just the next call fails. Later calls use the default implementation, which succeeds.
  processAddAnnotation.mockRejectedValueOnce(new Error('No block'))
  const createNote = page.getByRole('button', { name: 'Create note' })
  await userEvent.click(createNote)
  await expect.poll(() => openErrorToaster).toHaveBeenCalledOnce()
  const isOpen = () => store.getters['ManagePopupStore/isPopupOpened'](name)
  // After a failed save, the popup must stay open with the edited text. The second click saves "My
  // tree" without typing it again.
  expect(isOpen()).toBe(true)
  await userEvent.click(createNote)
  await expect.poll(isOpen).toBe(false)
  const note = expect.stringContaining('My tree')
  // Item 0 of the call is the store context and item 1 the payload. The category 9001 comes from
  // the stub of `createDictionaryCategory`, so the note must use the category which that action
  // returns.
  expect(processAddAnnotation.mock.lastCall?.[1]).toEqual({ locator, categoryId: 9001, note })
  unmount()
  expect(getEditedText()).toBeNull()
})
