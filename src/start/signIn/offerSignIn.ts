import type { RouteLocationNormalized, Router } from 'vue-router'
import type { AppStore } from '@/core/store'
import { inviteToRegister } from '@/start/signIn/inviteToRegister'
import { offerOneTap } from '@/start/signIn/offerOneTap'
import { prepareAppleSignIn } from '@/start/signIn/prepareAppleSignIn'

/** The ways in that wait for nobody, and that nobody waits for. */
export function offerSignIn(store: AppStore, router: Router, opened: RouteLocationNormalized): void {
  void prepareAppleSignIn(store)
  void offerOneTap(store, router, opened)
  inviteToRegister(store)
}
