/** The annotation categories for notes that the user creates in the dictionary popup. Each of its tabs has one. */
export const LookupCategoryNames = {
  EXPLORE_CATEGORY_NAME: 'Explore',
  DEFINITION_CATEGORY_NAME: 'En-En Dictionary',
  WIKI_CATEGORY_NAME: 'Wiki',
  TRANSLATOR_CATEGORY_NAME: 'Translation',
} as const

export type LookupCategoryName = (typeof LookupCategoryNames)[keyof typeof LookupCategoryNames]
