/**
 * The name in an address and its language, which follows the last "_" when it is not English.
 * Names may hold that sign themselves: only what is one of the languages counts.
 */
export function splitSlug(slug: string, languages: readonly string[]): { name: string; language: string } {
  const end = slug.lastIndexOf('_')
  const language = slug.slice(end + 1)
  return end > 0 && languages.includes(language)
    ? { name: slug.slice(0, end), language }
    : { name: slug, language: '' }
}
