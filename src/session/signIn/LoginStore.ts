import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { Brands } from '@/core/constants/application/Brands'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { router } from '@/core/appRouter'
import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { type ActionStore, hasStoreModule } from '@/core/store'
import type { HttpResponse } from '@/data/fetchResponse'
import type { SignInOutcome } from '@/session/AuthResult'
import type { ConfirmResult, StatusResponse } from '@/session/UserService'
import { UserService } from '@/session/UserService'
import type { ConnectContext } from '@/session/signIn/ConnectContext'
import { redirectAfterLogin } from '@/session/signIn/redirectAfterLogin'

interface State {
  loginInfo: { email: string; password: string }
  /** `emailStored` is the email address of the last registration that was sent. */
  registrationInfo: { fullName: string; email: string; emailStored: string; password: string }
  forgotEmail: string
  /** Whether the URL may change after the sign-in: see `ConnectContext`. */
  needRouteChange: boolean
  /**
   * The name of the route that opens after a new user's first sign-in. Pages outside of the application store it in local
   * storage, and `fetchSeoRedirectRoute` loads it from there.
   */
  seoRedirectRoute: string | null
}

type Store = ActionStore<State>
/** The result of a sign-in. It has no `status` if the user has not signed in. */
type Outcome = Partial<SignInOutcome>

const SEO_REDIRECT_KEY = 'seoRedirectRoute'
/** In local storage: true if the user has answered or closed the questions about themselves. */
export const POPUP_CLOSED_KEY = 'popupClosed'

/** URL parameters that are still needed after signing in: the reading position, and a publication to open. */
const KEPT_PARAMETERS = ['paraId', 'uri']

const createState = (): State => ({
  loginInfo: { email: '', password: '' },
  registrationInfo: { fullName: '', email: '', emailStored: '', password: '' },
  forgotEmail: '',
  needRouteChange: true,
  seoRedirectRoute: null,
})

/**
 * Whether to ask the user about themselves: if their age or language is missing, but not if only their role is. Not
 * offline, because earlier answers cannot be loaded then.
 */
function shouldAskAboutUser(store: Store): boolean {
  const { getters } = store
  const { ageRange = [], language } = getters['UserStore/getUserSegmentationData'] ?? {}
  return (
    getters['ContextStore/brand'] === Brands.QOR &&
    getters['ContextStore/isOnline'] &&
    getters['UserStore/isLoggedIn'] &&
    !LocalStorageJson.get(POPUP_CLOSED_KEY) &&
    !getters['ManagePopupStore/isPopupOpened']() &&
    (ageRange.length < 2 || !language)
  )
}

/**
 * The contents of the sign-in forms, and what happens after a sign-in. `UserStore` signs the user in. Then
 * `handleAuthResult` starts the next steps: `routeAfterLogin`, `onLogin`, `showCongratulationPopupIfNeed` and
 * `tryShowSegmentationPopup`.
 */
export const LoginStore = {
  state: createState,
  getters: {
    getLoginEmail: (state: State): string => state.loginInfo.email,
    getLoginPassword: (state: State): string => state.loginInfo.password,
    getRegistrationFullName: (state: State): string => state.registrationInfo.fullName,
    getRegistrationEmail: (state: State): string => state.registrationInfo.email,
    getRegistrationEmailStored: (state: State): string => state.registrationInfo.emailStored,
    getRegistrationPassword: (state: State): string => state.registrationInfo.password,
    getForgotEmail: (state: State): string => state.forgotEmail,
    needRouteChange: (state: State): boolean => state.needRouteChange,
    getSeoRedirectRoute: (state: State): string | null => state.seoRedirectRoute,
  },
  mutations: {
    setLoginEmail(state: State, email: string): void {
      state.loginInfo.email = email
    },
    setLoginPassword(state: State, password: string): void {
      state.loginInfo.password = password
    },
    setRegistrationFullName(state: State, fullName: string): void {
      state.registrationInfo.fullName = fullName
    },
    setRegistrationEmail(state: State, email: string): void {
      state.registrationInfo.email = email
    },
    setRegistrationEmailStored(state: State, email: string): void {
      state.registrationInfo.emailStored = email
    },
    setRegistrationPassword(state: State, password: string): void {
      state.registrationInfo.password = password
    },
    setForgotEmail(state: State, email: string): void {
      state.forgotEmail = email
    },
    setNeedRouteChange(state: State, needRouteChange: boolean): void {
      state.needRouteChange = needRouteChange
    },
    setSeoRedirectRoute(state: State, route: string | null): void {
      state.seoRedirectRoute = route
      if (route) LocalStorageJson.set(SEO_REDIRECT_KEY, route)
      else localStorage.removeItem(SEO_REDIRECT_KEY)
    },
    clearStore(state: State): void {
      Object.assign(state, createState())
    },
    clearStoreSection(state: State, section: keyof State): void {
      Object.assign(state, { [section]: createState()[section] })
    },
  },
  actions: {
    async cleanLoginInfo(store: Store): Promise<void> {
      store.commit('LoginStore/clearStoreSection', 'loginInfo')
    },
    async cleanRegistrationInfo(store: Store): Promise<void> {
      store.commit('LoginStore/clearStoreSection', 'registrationInfo')
    },
    async cleanForgotPasswordInfo(store: Store): Promise<void> {
      store.commit('LoginStore/clearStoreSection', 'forgotEmail')
    },

    /** Returns whether the user is signed in now. Rejects with undefined if the email address or password is wrong. */
    async loginByEmail(store: Store): Promise<boolean> {
      const { email: userName, password } = store.state.loginInfo
      const status = await store.dispatch('UserStore/loginByEmail', { loginInfo: { userName, password } })
      return (
        status === 'loggedIn' &&
        store.dispatch('LoginStore/handleAuthResult', { status, isRegistered: false })
      )
    },
    async loginByGoogle(store: Store): Promise<void> {
      const { signInWithGoogle } = await import('@/session/signIn/providers/signInWithProvider')
      await signInWithGoogle(store)
    },
    async loginByFacebook(store: Store): Promise<void> {
      const { signInWithFacebook } = await import('@/session/signIn/providers/signInWithProvider')
      await signInWithFacebook(store)
    },
    async loginByApple(store: Store): Promise<void> {
      const { signInWithApple } = await import('@/session/signIn/providers/signInWithProvider')
      await signInWithApple(store)
    },
    /** Sends the registration form. The user then receives an email with a link to confirm it. */
    async applyRegistrationData(store: Store): Promise<HttpResponse<StatusResponse>> {
      const { email, fullName: name, password } = store.state.registrationInfo
      store.commit('LoginStore/setRegistrationEmailStored', email)
      const registrationInfo = { email, name, password, confirm: true } as const
      return store.dispatch('UserStore/register', { registrationInfo })
    },
    forgotPassword: (_store: Store, { email }: { email: string }): Promise<HttpResponse<StatusResponse>> =>
      UserService.resetPasswordTask(email),

    /**
     * After a successful sign-in, closes the sign-in popup and opens what follows: a page or another popup. Always
     * returns true.
     */
    async handleAuthResult(store: Store, authResult: SignInOutcome): Promise<true> {
      if (authResult.status !== 'loggedIn') return true
      if (store.state.needRouteChange) void store.dispatch('LoginStore/routeAfterLogin', authResult)
      // Closes the sign-in popup first, because the questions to a new user only appear if no popup is open.
      await store.dispatch('LoginStore/onLogin')
      void store.dispatch('LoginStore/showCongratulationPopupIfNeed', { authResult })
      return true
    },
    /** Removes the guest's reading data from the stores, closes the popup, and saves the guest's email preferences. */
    async onLogin(store: Store): Promise<void> {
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
      // `hasStoreModule` is called again only because TypeScript needs it here.
      if (!hasNewPreferences || !hasStoreModule(store, 'SubscriptionStore')) return
      store.commit('SubscriptionStore/setUserId', store.getters['UserStore/getUserId'])
      await store.dispatch('SubscriptionStore/updateSubscribe', { type: 'saveState', data: null })
    },
    /**
     * Removes the parameters of the link from the URL, and closes the sign-in popup. For a new user, `seoRedirectRoute`
     * opens if it is set. After a sign-in by link, this runs without `onLogin`.
     */
    async routeAfterLogin(store: Store, authResult?: Outcome): Promise<void> {
      const names = Object.keys(CookieQueryParamsService.getAllParams(router))
      CookieQueryParamsService.removeParams(
        router,
        names.filter((name) => !KEPT_PARAMETERS.includes(name)),
        true,
      )
      if (authResult?.isNewUser) await store.dispatch('LoginStore/fetchSeoRedirectRoute')
      await store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.CONNECT })
      const name = store.state.seoRedirectRoute
      if (authResult?.isNewUser && name && router.hasRoute(name)) await router.push({ name })
    },
    /**
     * Shows the result if the user has opened an emailed link. After the user has closed it, or immediately if there is
     * no result, opens the popup in which new users enter their age and language.
     */
    async showCongratulationPopupIfNeed(
      store: Store,
      {
        confirmResult,
        authResult,
        hashCode,
      }: { confirmResult?: ConfirmResult; authResult?: Outcome; hashCode?: string },
    ): Promise<void> {
      const closePopupCallback = (): void => void store.dispatch('LoginStore/tryShowSegmentationPopup')
      if (!confirmResult?.data || authResult?.status) return closePopupCallback()
      await store.dispatch('ManagePopupStore/openPopup', {
        name: PopupNames.CONFIRMATION_TASK_POPUP,
        popupContext: { ...confirmResult, closePopupCallback, hashCode },
      })
    },
    /** Asks new users for their age and language, then opens the page to which they were invited. */
    async tryShowSegmentationPopup(store: Store): Promise<void> {
      const isPopupOpened = store.getters['ManagePopupStore/isPopupOpened']
      // When one of these popups closes, it starts the next step itself.
      const isFollowUpOpen = (): boolean =>
        isPopupOpened(PopupNames.CONFIRMATION_TASK_POPUP) || isPopupOpened(PopupNames.USER_SEGMENTATION_POPUP)
      if (isFollowUpOpen()) return
      await store.dispatch('UserStore/fetchUserSegmentationData')
      if (isFollowUpOpen()) return
      const closePopupCallback = (): Promise<void> => redirectAfterLogin.openUrl(store)
      if (shouldAskAboutUser(store)) {
        const name = PopupNames.USER_SEGMENTATION_POPUP
        await store.dispatch('ManagePopupStore/openPopup', { name, popupContext: { closePopupCallback } })
      } else if (store.getters['UserStore/isLoggedIn']) await closePopupCallback()
    },
    /** Loads `seoRedirectRoute` from local storage. */
    async fetchSeoRedirectRoute(store: Store): Promise<void> {
      store.commit('LoginStore/setSeoRedirectRoute', LocalStorageJson.get<string>(SEO_REDIRECT_KEY))
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    LoginStore: typeof LoginStore
  }
}
