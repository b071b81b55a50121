/** The tabs of the dictionary popup. */
export const LookupTabIds = {
  EXPLORE: 'exploreId',
  DICTIONARY: 'dictionaryId',
  WIKI: 'wikiId',
  TRANSLATOR: 'translatorId',
} as const

export type LookupTabId = (typeof LookupTabIds)[keyof typeof LookupTabIds]
