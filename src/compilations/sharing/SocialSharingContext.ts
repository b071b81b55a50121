import type { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** What the user shares: a book or compilation, selected text, or a link. */
export interface SocialSharingContext {
  bookId?: string
  /** The selected text in the book. */
  locator?: InTextRangeLocator | null
  /** A long link, which is shortened. */
  linkToShare?: string
  /** A short link, which is used as it is. */
  shortLink?: string
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    [PopupNames.SOCIAL_SHARING_POPUP]: SocialSharingContext
  }
}
