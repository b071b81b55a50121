/** The special categories of the library. All other categories are "unknown". */
export const LibraryCategoryKeys = {
  RECENT: 'recent',
  NEW: 'new',
  SUGGESTED_BOOK: 'SuggestedBook',
  UNKNOWN: 'unknown',
} as const
