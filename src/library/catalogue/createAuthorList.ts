import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import type { PublicationFields } from '@/library/records/PublicationFields'

export interface AuthorListEntry {
  author: string
  /** The number of publications by this author. */
  number: number
  /** Empty if none of the publications contains a slug for the author. */
  authorSlug: string
}

/** Lists the authors of the publications. Those with the most publications come first. */
export function createAuthorList(publications: readonly Partial<PublicationFields>[]): AuthorListEntry[] {
  const entries = new Map<string, AuthorListEntry>()
  for (const { author, authorList } of publications) {
    if (!author) continue
    for (const { name, slug = '' } of authorList?.length ? authorList : [{ name: author.trim() }]) {
      if (!name) continue
      const key = getAuthorSlug({ name, slug })
      const entry = entries.get(key) ?? { author: name, authorSlug: slug, number: 0 }
      entries.set(key, { ...entry, number: entry.number + 1 })
    }
  }
  return [...entries.values()].sort((first, second) => second.number - first.number)
}
