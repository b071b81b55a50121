import type { RouteLocationNormalized, Router } from 'vue-router'
import type { RootStore } from '@/core/store'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { subscribeToStoreActions } from '@/start/reactions/subscribeToStoreActions'
import { listenForUserDocuments } from '@/start/reactions/listenForUserDocuments'

/** From here on the application hears of the network, of who comes and goes, and of the user's documents. */
export function listenForChanges(store: RootStore, router: Router, opened: RouteLocationNormalized): void {
  // First: a server that is found to be away must stay so for the steps that follow.
  OnlineStatusMonitor.startListen()
  OnlineStatusMonitor.forceUpdateOnlineStatus()
  subscribeToStoreActions(store, router, opened)
  listenForUserDocuments(store)
}
