import type { AuthorListEntry } from '@/library/catalogue/createAuthorList'

/**
 * Returns the first `maxNumber` authors. If there are more, adds an entry without a name, in which `number` is the
 * number of remaining authors.
 */
export function listShownAuthors(
  authors: readonly AuthorListEntry[],
  maxNumber = authors.length,
): readonly AuthorListEntry[] {
  const remaining = authors.length - maxNumber
  if (remaining <= 0) return authors
  return [...authors.slice(0, maxNumber), { author: '', authorSlug: '', number: remaining }]
}
