/** What the list of recent books is opened with. */
export interface RecentBooksContext {
  /** The class of the control beside which it stands. */
  controlClassName: string
}

declare module '@/controls/popups/PopupContexts' {
  interface PopupContexts {
    RecentBooksWrapper: RecentBooksContext
  }
}
