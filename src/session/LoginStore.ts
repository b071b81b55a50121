/*
 * Tidies up after a sign-in: it removes the parameters that the link has brought along and then
 * closes the sign-in popup. The module holds no state, and its other two actions resolve without
 * doing anything, so callers can await them.
 */
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { router } from '@/core/runningRouter'
import type { ActionStore } from '@/core/store'
import type { SignInOutcome } from '@/session/AuthResult'
import type { ConfirmResult } from '@/session/UserService'

type State = Record<string, never>

/** What follows a sign-in. */
export const LoginStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async tryShowSegmentationPopup(_store: ActionStore<State>): Promise<void> {},
    async showCongratulationPopupIfNeed(
      _store: ActionStore<State>,
      _outcome: { confirmResult?: ConfirmResult; authResult?: SignInOutcome; hashCode?: string },
    ): Promise<void> {},
    /** The page stays, at its place in the text; what else the link has carried is used up. */
    async routeAfterLogin(store: ActionStore<State>, _authResult?: SignInOutcome): Promise<void> {
      const { getAllParams, removeParams } = CookieQueryParamsService
      // Keeps only `paraId`, which holds the place in the text. With the parameters `paraId` and
      // `hashCode`, the list is just `hashCode`.
      const names = Object.keys(getAllParams(router)).filter((name) => name !== 'paraId')
      removeParams(router, names, true)
      // The popup closes last, when the parameters have already been passed to `removeParams`.
      await store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.CONNECT })
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    LoginStore: typeof LoginStore
  }
}
