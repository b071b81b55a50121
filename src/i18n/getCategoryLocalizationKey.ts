type Translate = (key: string) => string

const toKey = (category: string): string =>
  `ManagePublications.category.title.${category.trim().toLowerCase()}`

/** The text of a category's key, if anybody can translate it. */
export const checkIsCategoryKeyExists = (category = '', translate?: Translate): string | false =>
  translate?.(toKey(category)) ?? false

/** The translated name of a category; the category itself when nobody has translated it. */
export function getCategoryLocalizationKey(category: unknown, translate: Translate = (key) => key): string {
  if (typeof category !== 'string' || !category) return ''
  const key = toKey(category)
  const text = translate(key)
  return text === key ? category : text
}
