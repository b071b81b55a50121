import type { AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { checkSession } from '@/start/stages/checkSession'
import { passUserToAgent } from '@/start/stages/passUserToAgent'

/** In ms. After it the page shows what the device has, and the session comes behind it. */
const SESSION_PATIENCE = 5000

async function findSession(store: AppStore): Promise<void> {
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  await checkSession(store)
  void passUserToAgent(store)
}

/** The stored session, when the server still knows it, or that of a guest. */
export const openSession = (store: AppStore): Promise<void> =>
  Promise.race([findSession(store), PromiseUtils.wait(SESSION_PATIENCE)])
