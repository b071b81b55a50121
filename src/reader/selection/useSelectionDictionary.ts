import { watch } from 'vue'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { useAppStore } from '@/core/readerStore'
import { isWindowShort } from '@/reader/selection/menu/isWindowShort'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The reader opens the dictionary after a selection, the user with the selection menu. */
type DictionaryOpener = 'reader' | 'user'

/** Passes the selected text to the dictionary, and opens and closes the dictionary with the selection. */
export function useSelectionDictionary() {
  const store = useAppStore()
  const { getters } = store
  /** Who has opened the dictionary, or will open it next. */
  let opener: DictionaryOpener = 'user'

  const isDictionaryOpen = (): boolean =>
    getters['ManagePopupStore/isPopupOpened'](PopupNames.DICTIONARY_POPUP)

  // Runs synchronously, before the user can open the dictionary again.
  watch(
    isDictionaryOpen,
    (isOpen) => {
      if (!isOpen) opener = 'user'
    },
    { flush: 'sync' },
  )

  /** Whether the dictionary opens after each selection. */
  function isAutoOpenEnabled(): boolean {
    const settings = getters['ReadingSettingsStore/getReadingSettingsView']
    const { googleTranslate, dictionaryMode, wikiMode, dictionaryAutoOpen } = settings
    return Boolean(dictionaryAutoOpen && (googleTranslate || dictionaryMode || wikiMode))
  }

  /** Whether the dictionary can find the selected text. It looks up only a few words, and only online. */
  const canFindSelection = (): boolean =>
    getters['ContextStore/isOnline'] && getters['WikiStore/answeringTabIds'].length > 0

  /**
   * Opens the dictionary if it is set to open after each selection. Keeps it closed if it would find nothing or cover
   * most of the text.
   */
  function openDictionaryAutomatically(areSeveralParagraphsSelected: boolean): void {
    if (!isAutoOpenEnabled() || isDictionaryOpen()) return
    if (areSeveralParagraphsSelected || !canFindSelection() || isWindowShort()) return
    opener = 'reader'
    void store.dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.DICTIONARY_POPUP,
      popupContext: {},
    })
  }

  function closeDictionary(): void {
    if (!isDictionaryOpen()) return
    // With `skipClosing`, the selection stays.
    const popup = { name: PopupNames.DICTIONARY_POPUP, data: { skipClosing: true } }
    void store.dispatch('ManagePopupStore/closePopup', popup)
  }

  function closeDictionaryOpenedBy(expectedOpener: DictionaryOpener): void {
    if (opener === expectedOpener) closeDictionary()
  }

  /** Returns the selected text. If several paragraphs are selected, only the first one counts. */
  function getSelectedText(locator: InTextRangeLocator): string {
    const publicationId = getters['OpenParameterStore/getPublicationId']
    const range = locator.startLocator.equalsByBasis(locator.endLocator)
      ? locator
      : getters['PublicationStore/getLocatorFromStartToParaEnd'](locator, publicationId)
    return getters['BookStore/getTextByRangeLocator'](range).trim()
  }

  function passSelectionToDictionary(locator: InTextRangeLocator): void {
    // Offline, nothing can be looked up. The empty text replaces that of the previous selection.
    const text = getters['ContextStore/isOnline'] ? getSelectedText(locator) : ''
    store.commit('WikiStore/setCurrentText', text)
    void store.dispatch('WikiStore/createExploreData', {
      publicationId: getters['OpenParameterStore/getPublicationId'],
      selectedLocator: locator,
      selectedPara: ContentDomUtils.getParaDomWrapper(locator),
      sentenceLanguage: getters['BookStore/getParaLanguage'](locator.startLocator.prefixedParagraphId),
      translatorLanguage: getters['WikiStore/getTranslatorLanguage'],
    })
  }

  return { closeDictionary, closeDictionaryOpenedBy, openDictionaryAutomatically, passSelectionToDictionary }
}
