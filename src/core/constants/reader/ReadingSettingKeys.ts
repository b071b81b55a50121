export const ReadingSettingKeys = {
  DICTIONARY_AUTO_OPEN: 'dictionaryAutoOpen',
  GOOGLE_TRANSLATE: 'googleTranslate',
  WIKI_MODE: 'wikiMode',
  DICTIONARY_MODE: 'dictionaryMode',
  HIGHLIGHT_MODE: 'highlightMode',
  SCROLLING_MODE: 'scrollingMode',
} as const

export type ReadingSettingKey = (typeof ReadingSettingKeys)[keyof typeof ReadingSettingKeys]
