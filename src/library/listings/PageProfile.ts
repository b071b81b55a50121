import type { AuthorProfile } from '@/library/profiles/AuthorsService'

/** What a page shows of an author or a genre; only a stored one has an id. */
export interface PageProfile extends Partial<AuthorProfile> {
  imageUrl?: string | false
}
