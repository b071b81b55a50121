import type { AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { signOutIfSessionEnded } from '@/start/stages/signOutIfSessionEnded'
import { passUserToAgent } from '@/start/stages/passUserToAgent'

/** After this time, the page opens with the data on the device, and the session is opened later. */
const MAX_WAIT_MS = 5000

async function checkOrCreateSession(store: AppStore): Promise<void> {
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  await signOutIfSessionEnded(store)
  void passUserToAgent(store)
}

/** Creates a guest session if there is no session yet. Otherwise checks whether the stored session is still valid. */
export const openSession = (store: AppStore): Promise<void> =>
  Promise.race([checkOrCreateSession(store), PromiseUtils.wait(MAX_WAIT_MS)])
