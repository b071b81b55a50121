import type { RouteLocationNormalized, Router } from 'vue-router'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import {
  ALL_DOCUMENTS,
  runStoreHooks,
  type AppStore,
  type LateStoreName,
  type RootStore,
  type StoreKey,
} from '@/core/store'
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

async function handleSignIn(store: AppStore, initialRoute: RouteLocationNormalized): Promise<void> {
  // `appState` is empty until the first page has opened.
  const page = store.getters['ContextStore/appState'] || initialRoute.name
  // The assessment page reloads the library itself, after the user's results.
  if (page !== RouteNames.ASSESSMENT) {
    const managePublicationsState = ManagePublicationsStates.LIBRARY
    await store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: true })
  }
  // The hooks request the user's documents, which would load the agent before the first screen.
  await firstScreen.promise
  await runStoreHooks(store, 'onDocuments', ALL_DOCUMENTS)
  downloadDefaultPublications(store).catch((error) =>
    logger.warn('The default books could not be downloaded:', error),
  )
  await store.dispatch('UserStore/startActualizeUser')
  await refreshAssessmentHistory(store)
}

/**
 * @param haveUser set if the server has ended the session: whether a registered user was signed in. Undefined if users
 *   have signed out themselves
 */
async function handleSignOut(
  store: AppStore,
  router: Router,
  initialRoute: RouteLocationNormalized,
  haveUser?: boolean,
): Promise<void> {
  const { matched, fullPath } = router.currentRoute.value
  await openPageAfterSignOut(store, router, initialRoute, haveUser ?? true)
  // Guests, and users who have signed out themselves, are not asked to sign in again.
  if (!haveUser) return
  const { askToSignInAgain } = await import('@/start/signIn/askToSignInAgain')
  await askToSignInAgain(store, router, matched.length ? fullPath : initialRoute.fullPath)
}

/**
 * Lets the application react when certain store actions have succeeded. The callers of the actions do not wait for
 * this. The reader has its own reactions, see `subscribeToStore`.
 */
export function subscribeToStoreActions(
  store: RootStore,
  router: Router,
  initialRoute: RouteLocationNormalized,
): void {
  const onSignIn: Reaction = () => handleSignIn(store, initialRoute)
  /** Deletes the list of compilations, so that the library loads it again when it shows it. */
  const resetCompilations: Reaction = () =>
    store.dispatch('LibraryStore/destroyStates', [ManagePublicationsStates.COMPILATIONS])
  const actionReactions: Partial<Record<StoreKey<'actions', LateStoreName>, Reaction>> = {
    'CompilationsStore/create': resetCompilations,
    'CompilationsStore/remove': resetCompilations,
    'CompilationsStore/copy': resetCompilations,
    'UserStore/skipLogin': onSignIn,
    'UserStore/loginByEmail': onSignIn,
    'UserStore/performOauthLogin': onSignIn,
    'UserStore/loginByHashcode': onSignIn,
    'UserStore/logout': (payload) => handleSignOut(store, router, initialRoute, payload?.haveUser),
    // The catalogue has been loaded again, so the default books can have changed.
    'LibraryStore/actualizeStores': () => downloadDefaultPublications(store),
  }
  store.subscribeAction({
    after({ type, payload }) {
      const reaction = actionReactions[type]?.(payload as Parameters<Reaction>[0])
      reaction?.catch((error) => logger.error(`The application could not react to ${type}:`, error))
    },
  })
}
