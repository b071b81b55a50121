import type { AppStore } from '@/core/store'
import { UserService } from '@/session/UserService'

/** Requests that the device may answer wait for the first credentials, also when there are none. */
export async function passUserToAgent(store: AppStore): Promise<void> {
  const user = store.getters['UserStore/getUser']
  const hasDocuments = store.getters['UserStore/isAuthenticated'] && user.sync
  await (hasDocuments ? UserService.initAgentUser() : UserService.setAgentUser({ ...user, sync: null }))
}
