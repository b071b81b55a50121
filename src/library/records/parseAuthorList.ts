import type { AuthorEntry } from '@/assets/BookMetaFile'

/** Only entries with a name are authors. */
export const parseAuthorList = (authors?: AuthorEntry[] | null): AuthorEntry[] | undefined =>
  Array.isArray(authors)
    ? authors.filter((author: Partial<AuthorEntry> | null) => typeof author?.name === 'string')
    : undefined
