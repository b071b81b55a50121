import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** What is shared: a book, a selection in it, or whatever a ready link leads to. */
export interface SocialSharingContext {
  bookId?: string
  locator?: InTextRangeLocator | null
  /** A ready long link. */
  linkToShare?: string
  /** A ready short link; no other is asked for then. */
  shortLink?: string
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.SOCIAL_SHARING_POPUP]: SocialSharingContext
  }
}
