import { showRequestFailure } from '@/controls/popups/showRequestFailure'
import { router } from '@/core/appRouter'
import { Brands } from '@/core/constants/application/Brands'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { hasStoreModule, type AppStore } from '@/core/store'
import type { SignInOutcome } from '@/session/AuthResult'
import type { ConnectContext } from '@/session/signIn/ConnectContext'
import { redirectAfterLogin } from '@/session/signIn/redirectAfterLogin'
import type { ConfirmResult } from '@/session/UserService'

/** The result of a sign-in. It has no `status` if the user has not signed in. */
type Outcome = Partial<SignInOutcome>

/** In local storage: true if the user has answered or closed the questions about themselves. */
export const POPUP_CLOSED_KEY = 'popupClosed'

const logger = getLogger('LoginStore')

/** URL parameters that are still needed after signing in: the reading position, and a publication to open. */
const KEPT_PARAMETERS = ['paraId', 'uri']

/** Whether to ask the user about themselves: if their age or language is missing, but not if only their role is. */
function shouldAskAboutUser(store: AppStore): boolean {
  const { getters } = store
  const { ageRange = [], language } = getters['UserStore/getUserSegmentationData'] ?? {}
  return (
    getters['ContextStore/brand'] === Brands.QOR &&
    getters['UserStore/isLoggedIn'] &&
    !LocalStorageJson.get(POPUP_CLOSED_KEY) &&
    !getters['ManagePopupStore/isPopupOpened']() &&
    (ageRange.length < 2 || !language)
  )
}

/** Saves a guest's email preferences in the account. If that fails, the user sees an error, but stays signed in. */
async function saveGuestPreferences(store: AppStore): Promise<void> {
  if (!hasStoreModule(store, 'SubscriptionStore')) return
  store.commit('SubscriptionStore/setUserId', store.getters['UserStore/getUserId'])
  try {
    await store.dispatch('SubscriptionStore/updateSubscribe', { type: 'saveState', data: null })
  } catch (error) {
    logger.error(`The email preferences were not saved: ${error}`)
    await showRequestFailure(store)
  }
}

/**
 * Actions of `LoginStore` for what happens after a sign-in. `handleAuthResult` starts the next steps:
 * `routeAfterLogin`, `onLogin`, `showCongratulationPopupIfNeed` and `tryShowSegmentationPopup`. After a sign-in by
 * link, `LinksHandlerService` starts them without `onLogin`.
 *
 * Both `routeAfterLogin` and `onLogin` close the sign-in popup, because each can also run without the other. Only
 * `onLogin` runs if the user stays on the same page (`needRouteChange` is false).
 */
export const afterSignInActions = {
  /**
   * After a successful sign-in, closes the sign-in popup and opens what follows: a page or another popup. Always
   * returns true, which is then the result of `LoginStore/loginByEmail`.
   */
  async handleAuthResult(store: AppStore, authResult: SignInOutcome): Promise<true> {
    if (authResult.status !== 'loggedIn') return true
    // This closes the popup before `onLogin` can find its `loginCallback`. Therefore, `needRouteChange` is false for
    // each popup with a callback.
    if (store.getters['LoginStore/needRouteChange']) {
      void store.dispatch('LoginStore/routeAfterLogin', authResult)
    }
    // Closes the sign-in popup first, because the questions to a new user only appear if no popup is open.
    await store.dispatch('LoginStore/onLogin')
    void store.dispatch('LoginStore/showCongratulationPopupIfNeed', { authResult })
    return true
  },
  /** Removes the guest's reading data from the stores, closes the popup, and saves the guest's email preferences. */
  async onLogin(store: AppStore): Promise<void> {
    const hasNewPreferences =
      hasStoreModule(store, 'SubscriptionStore') && !store.getters['SubscriptionStore/isPristine']
    store.commit('ProgressStore/resetStore')
    store.commit('RecentBookStore/resetRecentBooks')
    store.commit('LoginStore/setLoginPassword', '')
    store.commit('LoginStore/setRegistrationPassword', '')
    const context: ConnectContext | null = store.getters['ManagePopupStore/getPopupContext'](
      PopupNames.CONNECT,
    )
    await context?.loginCallback?.()
    await store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.CONNECT })
    if (hasNewPreferences) await saveGuestPreferences(store)
  },
  /**
   * Removes the parameters of the link from the URL, and closes the sign-in popup. For a new user, `seoRedirectRoute`
   * opens if it is set.
   */
  async routeAfterLogin(store: AppStore, authResult?: Outcome): Promise<void> {
    const names = Object.keys(CookieQueryParamsService.getAllParams(router))
    CookieQueryParamsService.removeParams(
      router,
      names.filter((name) => !KEPT_PARAMETERS.includes(name)),
      true,
    )
    if (authResult?.isNewUser) await store.dispatch('LoginStore/fetchSeoRedirectRoute')
    await store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.CONNECT })
    const name = store.getters['LoginStore/getSeoRedirectRoute']
    if (authResult?.isNewUser && name && router.hasRoute(name)) await router.push({ name })
  },
  /**
   * Shows the result if the user has opened an emailed link. After the user has closed it, or immediately if there is
   * no result, opens the popup in which new users enter their age and language.
   *
   * Callers pass `confirmResult` after an emailed link, and `authResult` after a sign-in with a form or a provider.
   */
  async showCongratulationPopupIfNeed(
    store: AppStore,
    {
      confirmResult,
      authResult,
      hashCode,
    }: { confirmResult?: ConfirmResult; authResult?: Outcome; hashCode?: string },
  ): Promise<void> {
    const askAboutUser = (): void => void store.dispatch('LoginStore/tryShowSegmentationPopup')
    const hasOpenedEmailedLink = confirmResult?.data && !authResult?.status
    if (!hasOpenedEmailedLink) return askAboutUser()
    await store.dispatch('ManagePopupStore/openPopup', {
      name: PopupNames.CONFIRMATION_TASK_POPUP,
      popupContext: { ...confirmResult, closePopupCallback: askAboutUser, hashCode },
    })
  },
  /** Asks new users for their age and language, then opens the page to which they were invited. */
  async tryShowSegmentationPopup(store: AppStore): Promise<void> {
    const isPopupOpened = store.getters['ManagePopupStore/isPopupOpened']
    // When one of these popups closes, it starts the next step itself.
    const isFollowUpOpen = (): boolean =>
      isPopupOpened(PopupNames.CONFIRMATION_TASK_POPUP) || isPopupOpened(PopupNames.USER_SEGMENTATION_POPUP)
    if (isFollowUpOpen()) return
    // Offline, or if the request fails, the user may have answered already.
    const areAnswersKnown = await store.dispatch('UserStore/fetchUserSegmentationData')
    if (isFollowUpOpen()) return
    const openNextPage = (): Promise<void> => redirectAfterLogin.openUrl(store)
    if (areAnswersKnown && shouldAskAboutUser(store)) {
      const name = PopupNames.USER_SEGMENTATION_POPUP
      const popupContext = { closePopupCallback: openNextPage }
      await store.dispatch('ManagePopupStore/openPopup', { name, popupContext })
    } else if (store.getters['UserStore/isLoggedIn']) await openNextPage()
  },
}
