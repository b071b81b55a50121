import type { Router } from 'vue-router'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { firstScreen } from '@/core/firstScreen'
import type { AppStore } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { phoneShell } from '@/platform/shells/phoneShell'
import { resumeDownloads } from '@/start/resumeDownloads'
import { warnIfStorageIsFull, reportStartErrors } from '@/start/stages/reportStartErrors'

/** Continues unfinished downloads. Offline, the library shows the books that are on the device instead. */
function resumeDownloadsOrShowLocalBooks(store: AppStore): void {
  if (store.getters['ContextStore/isOnline']) {
    void firstScreen.promise.then(whenPageIdle).then(() => resumeDownloads(store))
    return
  }
  const managePublicationsState = ManagePublicationsStates.LIBRARY
  void store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: false })
}

function addPlatformClasses(store: AppStore): void {
  void store.dispatch('ContextStore/initPlatformClasses')
  document.body.classList.add(...store.getters['ContextStore/getPlatformBodyClassList'])
  document.documentElement.classList.add(...store.getters['ContextStore/getPlatformHtmlClassList'])
}

async function loadPhoneEventListeners(store: AppStore, router: Router): Promise<void> {
  const { listenForPhoneEvents } = await import('@/start/device/listenForPhoneEvents')
  listenForPhoneEvents(store, router)
}

/**
 * Continues downloads, adds CSS classes for the platform, and reports errors of the file storage. In the phone
 * application, it also reacts to the phone's events, such as its Back button, and hides the splash screen.
 */
export function setUpPlatform(store: AppStore, router: Router): void {
  resumeDownloadsOrShowLocalBooks(store)
  const isDevice = store.getters['ContextStore/isDevice']
  if (isDevice) void loadPhoneEventListeners(store, router)
  addPlatformClasses(store)
  reportStartErrors(store)
  void warnIfStorageIsFull(store)
  if (isDevice) phoneShell.hideSplashScreen()
}
