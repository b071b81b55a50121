import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import type { ActionStore } from '@/core/store'
import type { HttpResponse } from '@/data/fetchResponse'
import { afterSignInActions } from '@/session/signIn/afterSignInActions'
import { UserService, type StatusResponse } from '@/session/UserService'

interface State {
  loginInfo: { email: string; password: string }
  /** `emailStored` is the email address of the last registration that was sent. */
  registrationInfo: { fullName: string; email: string; emailStored: string; password: string }
  forgotEmail: string
  /** Whether the URL may change after the sign-in: see `ConnectContext`. */
  needRouteChange: boolean
  /**
   * The name of the route that opens after a new user's first sign-in. Pages outside of the application store it in
   * local storage, and `fetchSeoRedirectRoute` loads it from there.
   */
  seoRedirectRoute: string | null
}

type Store = ActionStore<State>

const SEO_REDIRECT_KEY = 'seoRedirectRoute'

const createState = (): State => ({
  loginInfo: { email: '', password: '' },
  registrationInfo: { fullName: '', email: '', emailStored: '', password: '' },
  forgotEmail: '',
  needRouteChange: true,
  seoRedirectRoute: null,
})

/** The contents of the sign-in forms, and what happens after a sign-in. `UserStore` signs the user in. */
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
    ...afterSignInActions,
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
