import type { AppStore } from '@/core/store'
import { UserService } from '@/session/UserService'

/**
 * Opens the user's documents on the device. Users without documents are also passed to the agent, because requests
 * wait for its first credentials.
 */
export async function passUserToAgent(store: AppStore): Promise<void> {
  const user = store.getters['UserStore/getUser']
  const hasDocuments = store.getters['UserStore/isAuthenticated'] && user.sync
  await (hasDocuments ? UserService.initAgentUser() : UserService.setAgentUser({ ...user, sync: null }))
}
