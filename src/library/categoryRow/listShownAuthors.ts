import type { AuthorListEntry } from '@/library/catalogue/createAuthorList'

/** The first authors; those who are left out are counted in an entry without a name. */
export function listShownAuthors(
  authors: readonly AuthorListEntry[],
  maxNumber = authors.length,
): readonly AuthorListEntry[] {
  const hidden = authors.length - maxNumber
  if (hidden <= 0) return authors
  return [...authors.slice(0, maxNumber), { author: '', authorSlug: '', number: hidden }]
}
