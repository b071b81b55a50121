/** The popup context of the list of recent books. */
export interface RecentBooksContext {
  /** A unique class of the button that opened the list. The list appears next to this button. */
  controlClassName: string
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    RecentBooksWrapper: RecentBooksContext
  }
}
