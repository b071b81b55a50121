import type { Router } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import { hasStoreModule, type AppStore } from '@/core/store'
import { phoneShell } from '@/platform/phoneShell'

const logger = getLogger('AppService')

function resume({ getters, commit }: AppStore): void {
  commit('ContextStore/setBackgroundMode', false)
  if (getters['ContextStore/getIsDefaultLayoutInitiated']) return
  logger.warn('Resume init on device ready before default layout initiated')
  location.reload()
}

function goBack({ getters, dispatch }: AppStore, router: Router): void {
  if (getters['ManagePopupStore/isPopupOpened']()) void dispatch('ManagePopupStore/closeLastPopup')
  else router.back()
}

/** What the phone tells the application, as long as the page lives. */
export function followPhone(store: AppStore, router: Router): void {
  phoneShell.takeOverWindows()
  phoneShell.setKeyboardScrolling(true)
  phoneShell.on('pause', () => store.commit('ContextStore/setBackgroundMode', true))
  phoneShell.on('resume', () => resume(store))
  phoneShell.on('backbutton', () => goBack(store, router))
  phoneShell.on('headsetRemoved', () => {
    if (hasStoreModule(store, 'PlaybackStore')) void store.dispatch('PlaybackStore/pause')
  })
}
