import type { Router } from 'vue-router'
import { resetLeavePermission, mayLeavePage } from '@/controls/popups/mayLeavePage'
import type { RootStore } from '@/core/store'
import { isSamePage } from '@/start/middleware/isSamePage'

/**
 * Asks the user before another page opens if they would lose unsaved text. Must be called before the other navigation
 * guards are added, so that nothing is loaded for the next page before the user has answered.
 */
export function askBeforeLeaving(router: Router, store: RootStore): void {
  router.beforeEach((to, from) => isSamePage(to, from) || mayLeavePage(store))
  router.afterEach(resetLeavePermission)
  router.onError(resetLeavePermission)
}
