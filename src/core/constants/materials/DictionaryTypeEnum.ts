export const DictionaryTypeEnum = {
  SHORT: 'Short',
  FULL: 'Full',
} as const

export type DictionaryType = (typeof DictionaryTypeEnum)[keyof typeof DictionaryTypeEnum]
