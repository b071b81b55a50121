/** What the bar tells the reader's view. */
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
