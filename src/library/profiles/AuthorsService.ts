import { createProfileRequests, type Profile } from '@/library/profiles/createProfileRequests'

export interface AuthorProfile extends Profile {
  lifePeriod?: string
  /** HTML. */
  BIO?: string
}

const noAuthors: { totalAuthors: number; authors: AuthorProfile[] } = { totalAuthors: 0, authors: [] }
/** The same requests as `AuthorsService`, for code that handles authors and genres in the same way. */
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
