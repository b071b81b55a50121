import type { RouteLocationNormalized, Router } from 'vue-router'
import type { AppStore } from '@/core/store'
import { inviteToRegister } from '@/start/signIn/inviteToRegister'
import { offerOneTap } from '@/start/signIn/offerOneTap'
import { prepareAppleSignIn } from '@/start/signIn/prepareAppleSignIn'

/** Prepares the ways to sign in that are not part of the first screen. The start does not await them. */
export function offerSignIn(store: AppStore, router: Router, initialRoute: RouteLocationNormalized): void {
  void prepareAppleSignIn(store)
  void offerOneTap(store, router, initialRoute)
  inviteToRegister(store)
}
