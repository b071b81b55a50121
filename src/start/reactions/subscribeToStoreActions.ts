import type { RouteLocationNormalized, Router } from 'vue-router'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { runStoreHooks, type AppStore, type LateStoreName, type RootStore, type StoreKey } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { openPageAfterSignOut } from '@/start/reactions/openPageAfterSignOut'
import { refreshAssessmentHistory } from '@/start/stages/refreshAssessmentHistory'

type Reaction = (payload: { haveUser?: boolean } | undefined) => Promise<void>

const logger = getLogger('AppService')

async function downloadDefaultPublications(store: AppStore): Promise<void> {
  await firstScreen.promise
  await whenPageIdle()
  const { BookDownload } = await import('@/assets/BookDownload')
  await BookDownload.downloadDefaultPublications(store)
}

async function loadForNewUser(store: AppStore, opened: RouteLocationNormalized): Promise<void> {
  // During the start the first page is not noted yet.
  const page = store.getters['ContextStore/appState'] || opened.name
  if (page !== RouteNames.ASSESSMENT) {
    const managePublicationsState = ManagePublicationsStates.LIBRARY
    await store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: true })
  }
  // They ask for the user's documents, which has the offline agent loaded at once.
  await firstScreen.promise
  await runStoreHooks(store, 'onDocuments', { documents: [], isInitial: true })
  downloadDefaultPublications(store).catch((error) => logger.warn('The default books are missing:', error))
  await store.dispatch('UserStore/startActualizeUser')
  await refreshAssessmentHistory(store)
}

/** Only the check of the session says whether it has ended that of a reader. */
async function followLogout(
  store: AppStore,
  router: Router,
  opened: RouteLocationNormalized,
  haveUser?: boolean,
): Promise<void> {
  const { matched, fullPath } = router.currentRoute.value
  await openPageAfterSignOut(store, router, opened, haveUser ?? true)
  if (!haveUser) return
  const { askToSignInAgain } = await import('@/start/signIn/askToSignInAgain')
  await askToSignInAgain(store, router, matched.length ? fullPath : opened.fullPath)
}

/** What other rooms do when an action has finished; whoever dispatched it does not wait. */
export function subscribeToStoreActions(
  store: RootStore,
  router: Router,
  opened: RouteLocationNormalized,
): void {
  const afterSignIn: Reaction = () => loadForNewUser(store, opened)
  const forgetCompilations: Reaction = () =>
    store.dispatch('LibraryStore/destroyStates', [ManagePublicationsStates.COMPILATIONS])
  const reactions: Partial<Record<StoreKey<'actions', LateStoreName>, Reaction>> = {
    'CompilationsStore/create': forgetCompilations,
    'CompilationsStore/remove': forgetCompilations,
    'CompilationsStore/copy': forgetCompilations,
    'UserStore/skipLogin': afterSignIn,
    'UserStore/loginByEmail': afterSignIn,
    'UserStore/performOauthLogin': afterSignIn,
    'UserStore/loginByHashcode': afterSignIn,
    'UserStore/logout': (payload) => followLogout(store, router, opened, payload?.haveUser),
    'LibraryStore/actualizeStores': () => downloadDefaultPublications(store),
  }
  store.subscribeAction({
    after({ type, payload }) {
      const reaction = reactions[type]?.(payload as Parameters<Reaction>[0])
      reaction?.catch((error) => logger.error(`Reaction to ${type} failed:`, error))
    },
  })
}
