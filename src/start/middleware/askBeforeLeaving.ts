import type { Router } from 'vue-router'
import { resetLeavingAllowed, mayLeavePage } from '@/controls/popups/mayLeavePage'
import type { RootStore } from '@/core/store'
import { isSamePage } from '@/start/middleware/isSamePage'

/** Has to be installed first: nothing is made ready for the next page before the answer. */
export function askBeforeLeaving(router: Router, store: RootStore): void {
  router.beforeEach((to, from) => isSamePage(to, from) || mayLeavePage(store))
  router.afterEach(resetLeavingAllowed)
  router.onError(resetLeavingAllowed)
}
