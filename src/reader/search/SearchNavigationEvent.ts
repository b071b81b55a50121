/** Emitted by the search bar. The reader view ignores "backToSearch" and the two events that begin with "navigate". */
export type SearchNavigationEvent =
  | {
      type:
        | 'closeSearchNavBar'
        | 'textChanged'
        | 'backToSearch'
        | 'navigatePrevSearchSent'
        | 'navigateNextSearchSent'
        | 'noResultsInsideBook'
    }
  | { type: 'searchNavigationError'; data: { error: unknown } }
