// In spite of their names, the exported functions return the translated name of a category, not a message key.

/** Returns the text of a message, or the key itself if there is no such message. */
type Translate = (key: string) => string

const toMessageKey = (category: string): string =>
  `ManagePublications.category.title.${category.trim().toLowerCase()}`

/** Not used at present. Returns the translated name of a category, or false without a `translate` function. */
export const checkIsCategoryKeyExists = (category = '', translate?: Translate): string | false =>
  translate?.(toMessageKey(category)) ?? false

/** Returns the translated name of a category, or the category itself if there is no translation. */
export function getCategoryLocalizationKey(category: unknown, translate: Translate = (key) => key): string {
  if (typeof category !== 'string' || !category) return ''
  const key = toMessageKey(category)
  const text = translate(key)
  return text === key ? category : text
}
