export const LookupCategoryNames = {
  EXPLORE_CATEGORY_NAME: 'Explore',
  DEFINITION_CATEGORY_NAME: 'En-En Dictionary',
  WIKI_CATEGORY_NAME: 'Wiki',
  TRANSLATOR_CATEGORY_NAME: 'Translation',
} as const

export type LookupCategoryName = (typeof LookupCategoryNames)[keyof typeof LookupCategoryNames]
