import { computed } from 'vue'
import type { IconName } from '@/controls/icons/icons'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { useAppStore } from '@/core/readerStore'
import { localize } from '@/i18n/LocalizationService'
import { type ExtrasTabName, getReaderPart } from '@/reader/parts/ReaderParts'

interface Tab {
  name: ExtrasTabName
  /** The last part of the label's message key. */
  key: string
  icon: IconName
}

interface Publication {
  bookId: string
  materialsId: string
  publicationType: string
}

const tabs: Tab[] = [
  { name: 'ReadingSettingsTab', key: 'settings', icon: 'ico-dictionary' },
  { name: 'NotesTab', key: 'notes', icon: 'ico-file-edit' },
  { name: 'BookmarksTab', key: 'bookmarks', icon: 'ico-bookmark' },
  { name: 'TableOfContentsTab', key: 'toc', icon: 'ico-file-list' },
  { name: 'SocialSharingTab', key: 'share', icon: 'ico-share-icon' },
]
/** These tabs are not shown for compilations. */
const bookTabNames: ExtrasTabName[] = ['NotesTab', 'BookmarksTab']

/** Provides the buttons that open the tabs of the extras. A tab without a component has no button. */
export function useExtrasTabs(publication: Publication, reportError: (error: unknown) => void) {
  const store = useAppStore()
  const { getters } = store
  const isBook = publication.publicationType === PublicationTypes.BOOK
  const { EXTRAS_POPUP, CONNECT } = PopupNames

  /** Guests have no bookmarks. Their button opens the sign-in popup. */
  const requiresSignIn = ({ name }: Tab): boolean =>
    name === 'BookmarksTab' && getters['UserStore/isGuestUser']

  const shownTabs = computed(() =>
    tabs.filter((tab) => {
      if (!isBook && bookTabNames.includes(tab.name)) return false
      return requiresSignIn(tab) || getReaderPart(tab.name) !== null
    }),
  )
  const activeTab = computed(() => {
    const context = getters['ManagePopupStore/getPopupContext'](EXTRAS_POPUP)
    return (context as { extrasComponentName?: string } | null)?.extrasComponentName
  })

  const createPopupContext = ({ name, key }: Tab) => ({
    extrasComponentName: name,
    extrasHeaderTitle: localize(
      name === 'TableOfContentsTab' && !isBook
        ? 'Extras.tabs.compilationInfoTab.headers'
        : `Accessibility.progressToolbar.${key}`,
    ),
    ...(name === 'NotesTab' && publication),
    // Without a locator, the whole publication is shared.
    ...(name === 'SocialSharingTab' && { locator: null, bookId: publication.bookId }),
  })

  async function toggleTab(tab: Tab): Promise<void> {
    try {
      await store.dispatch('PlaybackStore/pause')
      if (requiresSignIn(tab)) {
        await store.dispatch('ManagePopupStore/openPopup', { name: CONNECT, popupContext: {} })
      } else if (activeTab.value === tab.name) {
        await store.dispatch('ManagePopupStore/closePopup', { name: EXTRAS_POPUP })
      } else {
        const isOpen = getters['ManagePopupStore/isPopupOpened'](EXTRAS_POPUP)
        const action = isOpen ? 'ManagePopupStore/updatePopupContext' : 'ManagePopupStore/openPopup'
        await store.dispatch(action, { name: EXTRAS_POPUP, popupContext: createPopupContext(tab) })
      }
    } catch (error) {
      reportError(error)
    }
  }

  return { shownTabs, activeTab, toggleTab }
}
