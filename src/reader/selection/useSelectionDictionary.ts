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

  const isDictionaryOpen = (): boolean =>
    getters['ManagePopupStore/isPopupOpened'](PopupNames.DICTIONARY_POPUP)

  /** Whether the dictionary opens after each selection. */
  function isAutoOpenEnabled(): boolean {
    const settings = getters['ReadingSettingsStore/getReadingSettingsView']
    const { googleTranslate, dictionaryMode, wikiMode, dictionaryAutoOpen } = settings
    return Boolean(dictionaryAutoOpen && (googleTranslate || dictionaryMode || wikiMode))
  }

  /** Returns who has opened the dictionary. If it does not open automatically, that can only be the user. */
  function getDictionaryOpener(): DictionaryOpener {
    // Only the selection menu sets `activeTabId`.
    const context = getters['ManagePopupStore/getPopupContext'](PopupNames.DICTIONARY_POPUP)
    const isOpenedFromMenu = context && 'activeTabId' in context
    return isAutoOpenEnabled() && !isOpenedFromMenu ? 'reader' : 'user'
  }

  function closeDictionary(): void {
    if (!isDictionaryOpen()) return
    // With `skipClosing`, the selection stays.
    const popup = { name: PopupNames.DICTIONARY_POPUP, data: { skipClosing: true } }
    void store.dispatch('ManagePopupStore/closePopup', popup)
  }

  function closeDictionaryOpenedBy(opener: DictionaryOpener): void {
    if (isDictionaryOpen() && getDictionaryOpener() === opener) closeDictionary()
  }

  /**
   * Opens the dictionary if it is set to open after each selection. Keeps it closed if it would find nothing or cover
   * most of the text.
   */
  function openDictionaryAutomatically(areSeveralParagraphsSelected: boolean): void {
    if (!isAutoOpenEnabled() || isDictionaryOpen()) return
    const hasResults = !areSeveralParagraphsSelected && getters['WikiStore/answeringTabIds'].length > 0
    if (!hasResults || isWindowShort()) return
    void store.dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.DICTIONARY_POPUP,
      popupContext: {},
    })
  }

  function passSelectionToDictionary(locator: InTextRangeLocator): void {
    const { startLocator, endLocator } = locator
    const publicationId = getters['OpenParameterStore/getPublicationId']
    // If several paragraphs are selected, only the first one counts.
    const range = startLocator.equalsByBasis(endLocator)
      ? locator
      : getters['PublicationStore/getLocatorFromStartToParaEnd'](locator, publicationId)
    // Without a text, the dictionary does not open automatically. Offline, it could not load any definitions.
    const text = getters['ContextStore/isOnline'] ? getters['BookStore/getTextByRangeLocator'](range) : ''
    store.commit('WikiStore/setCurrentText', text.trim())
    void store.dispatch('WikiStore/createExploreData', {
      publicationId,
      selectedLocator: locator,
      selectedPara: ContentDomUtils.getParaDomWrapper(locator),
      sentenceLanguage: getters['BookStore/getParaLanguage'](startLocator.prefixedParagraphId),
      translatorLanguage: getters['WikiStore/getTranslatorLanguage'],
    })
  }

  return { closeDictionary, closeDictionaryOpenedBy, openDictionaryAutomatically, passSelectionToDictionary }
}
