import type { Router } from 'vue-router'
import type { RunningStore } from '@/core/readerStore'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The selected words, and what an entry of the menu needs to do something with them. */
export interface MenuSelection {
  store: RunningStore
  router: Router
  bookId: string
  locator: InTextRangeLocator
}
