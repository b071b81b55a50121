import type { AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { checkSession } from '@/start/stages/checkSession'
import { passUserToAgent } from '@/start/stages/passUserToAgent'

/** After this time, the page opens with the data on the device, and the session is opened later. */
const MAX_WAIT_MS = 5000

async function checkOrCreateSession(store: AppStore): Promise<void> {
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  await checkSession(store)
  void passUserToAgent(store)
}

/** Opens the stored session if it is still valid, otherwise a guest session. */
export const openSession = (store: AppStore): Promise<void> =>
  Promise.race([checkOrCreateSession(store), PromiseUtils.wait(MAX_WAIT_MS)])
