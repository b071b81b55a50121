import { RouteNames } from '@/core/constants/navigation/RouteNames'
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
    async routeAfterLogin(_store: ActionStore<State>, _authResult?: SignInOutcome): Promise<void> {
      await router.push({ name: RouteNames.MANAGE_PUBLICATION })
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    LoginStore: typeof LoginStore
  }
}
