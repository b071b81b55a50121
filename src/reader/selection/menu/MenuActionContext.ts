import type { Router } from 'vue-router'
import type { RootStore } from '@/core/readerStore'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** What an entry of the selection menu needs for its action. */
export interface MenuActionContext {
  store: RootStore
  router: Router
  bookId: string
  /** The selected text. */
  locator: InTextRangeLocator
}
