import { createProfileRequests, type Profile } from '@/library/profiles/createProfileRequests'

export interface AuthorProfile extends Profile {
  lifePeriod?: string
  /** Markup. */
  BIO?: string
}

const noAuthors: { totalAuthors: number; authors: AuthorProfile[] } = { totalAuthors: 0, authors: [] }
/** For what treats authors and genres alike. */
export const authorRequests = createProfileRequests<AuthorProfile, typeof noAuthors>('Authors', noAuthors)

export const AuthorsService = {
  getAuthorProfileById: authorRequests.fetchById,
  getAuthorProfileBySlug: authorRequests.fetchBySlug,
  persistAuthorProfile: authorRequests.save,
  clearAuthorProfile: authorRequests.clear,
  searchAuthors: authorRequests.search,
  uploadAuthorImage: authorRequests.uploadImage,
  deleteAuthorImage: authorRequests.deleteImage,
  getAuthorPhoto: authorRequests.getPhotoUrl,
}
