import type { RouteLocationNormalized, Router } from 'vue-router'
import type { RootStore } from '@/core/store'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { followStoreActions } from '@/start/reactions/followStoreActions'
import { followUserDocuments } from '@/start/reactions/followUserDocuments'

/** From here on the application hears of the network, of who comes and goes, and of the user's documents. */
export function followChanges(store: RootStore, router: Router, opened: RouteLocationNormalized): void {
  // First: a server that is found to be away must stay so for the steps that follow.
  OnlineStatusMonitor.startListen()
  OnlineStatusMonitor.forceUpdateOnlineStatus()
  followStoreActions(store, router, opened)
  followUserDocuments(store)
}
