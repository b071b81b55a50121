import type { RouteLocationNormalized, Router } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import type { Context } from '@/core/configuration/Context'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { firstScreen } from '@/core/firstScreen'
import { getLogger, initParams } from '@/core/logging/Logger'
import type { AppStore, RunningStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { phoneShell } from '@/platform/shells/phoneShell'
import { followPhone } from '@/start/device/followPhone'
import { openLandingLink } from '@/start/links/openLandingLink'
import { followStoreActions } from '@/start/reactions/followStoreActions'
import { followUserDocuments } from '@/start/reactions/followUserDocuments'
import type { offerSignIns } from '@/start/signIn/offerSignIns'
import { checkSession } from '@/start/stages/checkSession'
import { reportStartErrors } from '@/start/stages/reportStartErrors'
import { startAgentUser } from '@/start/stages/startAgentUser'

/** In ms. After it the page shows what the device has, and the session comes behind it. */
const SESSION_PATIENCE = 5000

const logger = getLogger('AppService')

async function openSession(store: AppStore): Promise<void> {
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  await checkSession(store)
  void startAgentUser(store)
}

function startFiles(store: AppStore): void {
  if (store.getters['ContextStore/isOnline']) {
    void firstScreen.promise.then(AssetsManager.resumeDownloadIfNeeded)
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

async function offerSignInsLater(...start: Parameters<typeof offerSignIns>): Promise<void> {
  await firstScreen.promise
  try {
    const { offerSignIns } = await import('@/start/signIn/offerSignIns')
    offerSignIns(...start)
  } catch (error) {
    logger.warn('No outside sign-in is offered:', error)
  }
}

/** What needs the services, and may itself navigate. */
export async function prepareApplication(
  store: RunningStore,
  router: Router,
  opened: RouteLocationNormalized,
  { parameters }: Context,
): Promise<void> {
  // First: a server that is found to be away must stay so for the steps that follow.
  OnlineStatusMonitor.startListen()
  OnlineStatusMonitor.forceUpdateOnlineStatus()
  followStoreActions(store, router, opened)
  followUserDocuments(store)
  await Promise.race([openSession(store), PromiseUtils.wait(SESSION_PATIENCE)])
  initParams({ version: parameters.version, buildNumber: parameters.build_number })
  void store.dispatch('LibraryStore/initCompilationCoversList')
  await openLandingLink(store, router, String(opened.name))
  startFiles(store)
  const isDevice = store.getters['ContextStore/isDevice']
  if (isDevice) followPhone(store, router)
  addPlatformClasses(store)
  reportStartErrors(store)
  if (isDevice) phoneShell.hideSplashScreen()
  void offerSignInsLater(store, router, opened)
}
