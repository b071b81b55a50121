import { AppModes } from '@/core/constants/application/AppModes'
import type { AppStore } from '@/core/store'
import { agentService } from '@/data/agent/agentService'

/** Replicates the documents of a signed-in user when the device is online again. Shows a message if that fails. */
export async function syncUserData(store: AppStore): Promise<void> {
  const { getters } = store
  if (getters['UserStore/isGuestUser'] || !getters['UserStore/isAuthenticated']) return
  const { synced, progressEvent, isOnline } = await agentService.syncData()
  // With `progressEvent`, the server is unreachable or the replication still continues. Neither needs a message.
  const hasFailed = !synced && !progressEvent && isOnline
  const isFramed = getters['ContextStore/clientNodeContextGetter'].iFrameDetection
  const isEditor = getters['ContextStore/appModeGetter'] === AppModes.EDITOR
  if (!hasFailed || isFramed || isEditor) return
  await store.dispatch('ManagePopupStore/openErrorToaster', {
    text: 'Oops! Something went wrong with sync data',
  })
}
