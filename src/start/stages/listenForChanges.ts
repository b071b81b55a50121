import type { RouteLocationNormalized, Router } from 'vue-router'
import type { RootStore } from '@/core/store'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { subscribeToStoreActions } from '@/start/reactions/subscribeToStoreActions'
import { listenForUserDocuments } from '@/start/reactions/listenForUserDocuments'

/** From now on, the application reacts to the network, to sign-ins and sign-outs, and to changes of documents. */
export function listenForChanges(
  store: RootStore,
  router: Router,
  initialRoute: RouteLocationNormalized,
): void {
  // Must be first, because this resets the online status. The next steps can find out that the server is unreachable.
  OnlineStatusMonitor.startListen()
  OnlineStatusMonitor.forceUpdateOnlineStatus()
  subscribeToStoreActions(store, router, initialRoute)
  listenForUserDocuments(store)
}
