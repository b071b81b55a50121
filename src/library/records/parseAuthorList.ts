import type { AuthorEntry } from '@/assets/BookMetaFile'

/** Removes entries without a name. Returns undefined if the value is not a list. */
export const parseAuthorList = (authors?: AuthorEntry[] | null): AuthorEntry[] | undefined =>
  Array.isArray(authors)
    ? authors.filter((author: Partial<AuthorEntry> | null) => typeof author?.name === 'string')
    : undefined
