import type { Router } from 'vue-router'
import type { RootStore } from '@/core/readerStore'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The selected words, and what an entry of the menu needs to do something with them. */
export interface MenuActionContext {
  store: RootStore
  router: Router
  bookId: string
  locator: InTextRangeLocator
}
