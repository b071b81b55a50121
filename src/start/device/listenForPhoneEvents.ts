import type { Router } from 'vue-router'
import { closeTopPopup } from '@/controls/popups/closeTopPopup'
import { pagePopups } from '@/controls/popups/pagePopups'
import { hasUnsavedTextInPopup } from '@/controls/popups/unsavedText'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import { pauseNarration } from '@/core/pauseNarration'
import type { AppStore } from '@/core/store'
import { phoneShell } from '@/platform/shells/phoneShell'

const logger = getLogger('AppService')

function handleResume(store: AppStore): void {
  store.commit('ContextStore/setBackgroundMode', false)
  if (store.getters['ContextStore/getIsDefaultLayoutInitiated']) return
  // The phone has paused the application before its first page was shown, so it starts again.
  logger.warn('Resume init on device ready before default layout initiated')
  location.reload()
}

function handleBackButton(store: AppStore, router: Router): void {
  const isOpened = store.getters['ManagePopupStore/isPopupOpened']
  const isPopupOpen = pagePopups.isAnyOpen() || isOpened()
  // This popup is shown in place of a book that could not be loaded. Closing it would leave an empty page.
  const isPageEmpty = isOpened(PopupNames.BOOK_NOT_DOWNLOADED_POPUP)
  if (hasUnsavedTextInPopup() || (isPopupOpen && !isPageEmpty)) closeTopPopup(store)
  else router.back()
}

/** Reacts to the phone: its Back button, its headset, and when the user leaves the application or returns to it. */
export function listenForPhoneEvents(store: AppStore, router: Router): void {
  phoneShell.replaceWindowOpen()
  phoneShell.setKeyboardScrolling(true)
  phoneShell.on('pause', () => store.commit('ContextStore/setBackgroundMode', true))
  phoneShell.on('resume', () => handleResume(store))
  phoneShell.on('backbutton', () => handleBackButton(store, router))
  phoneShell.on('headsetRemoved', () => {
    void pauseNarration(store)
  })
}
