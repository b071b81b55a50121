/**
 * Splits the slug of a category or genre into its name and language. The language follows the last "_" and is missing
 * for English. A name can contain "_" itself, so the part after it only counts if it is one of the languages.
 */
export function splitSlug(slug: string, languages: readonly string[]): { name: string; language: string } {
  const end = slug.lastIndexOf('_')
  const language = slug.slice(end + 1)
  return end > 0 && languages.includes(language)
    ? { name: slug.slice(0, end), language }
    : { name: slug, language: '' }
}
