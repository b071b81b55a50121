import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import type { PublicationFields } from '@/library/records/PublicationFields'

export interface AuthorListEntry {
  author: string
  /** How many of the publications are theirs. */
  number: number
  /** Empty when no publication gives one. */
  authorSlug: string
}

/** The authors of publications, those with most of them first. */
export function createAuthorList(publications: readonly Partial<PublicationFields>[]): AuthorListEntry[] {
  const entries = new Map<string, AuthorListEntry>()
  for (const { author, authorList } of publications) {
    if (!author) continue
    for (const { name, slug = '' } of authorList?.length ? authorList : [{ name: author.trim() }]) {
      if (!name) continue
      const key = getAuthorSlug({ name, slug })
      const { number } = entries.get(key) ?? { number: 0 }
      entries.set(key, { author: name, authorSlug: slug, ...entries.get(key), number: number + 1 })
    }
  }
  return [...entries.values()].sort((first, second) => second.number - first.number)
}
