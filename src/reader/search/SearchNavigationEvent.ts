/** An event that the search bar sends to the reader. */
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
