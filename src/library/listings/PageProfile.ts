import type { AuthorProfile } from '@/library/profiles/AuthorsService'

/** The author or genre of a page. If the server has no profile, only the name is set. */
export interface PageProfile extends Partial<AuthorProfile> {
  /** False if the profile has no image. */
  imageUrl?: string | false
}
