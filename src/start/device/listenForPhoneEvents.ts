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

function resume(store: AppStore): void {
  store.commit('ContextStore/setBackgroundMode', false)
  if (store.getters['ContextStore/getIsDefaultLayoutInitiated']) return
  logger.warn('Resume init on device ready before default layout initiated')
  location.reload()
}

function goBack(store: AppStore, router: Router): void {
  const isOpened = store.getters['ManagePopupStore/isPopupOpened']
  const isPopupOpen = pagePopups.isAnyOpen() || isOpened()
  // Below the message that a book did not come there is nothing to go back to.
  const isPageThere = !isOpened(PopupNames.BOOK_NOT_DOWNLOADED_POPUP)
  if (hasUnsavedTextInPopup() || (isPopupOpen && isPageThere)) closeTopPopup(store)
  else router.back()
}

/** What the phone tells the application, as long as the page lives. */
export function listenForPhoneEvents(store: AppStore, router: Router): void {
  phoneShell.openWindowsInApp()
  phoneShell.setKeyboardScrolling(true)
  phoneShell.on('pause', () => store.commit('ContextStore/setBackgroundMode', true))
  phoneShell.on('resume', () => resume(store))
  phoneShell.on('backbutton', () => goBack(store, router))
  phoneShell.on('headsetRemoved', () => {
    void pauseNarration(store)
  })
}
