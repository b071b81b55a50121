import { createProfileRequests, type Profile } from '@/library/profiles/createProfileRequests'

export interface AuthorProfile extends Profile {
  lifePeriod?: string
  /** Markup. */
  BIO?: string
}

const noAuthors: { totalAuthors: number; authors: AuthorProfile[] } = { totalAuthors: 0, authors: [] }
const requests = createProfileRequests<AuthorProfile, typeof noAuthors>('Authors', noAuthors)

export const AuthorsService = {
  getAuthorProfileById: requests.getById,
  getAuthorProfileBySlug: requests.getBySlug,
  persistAuthorProfile: requests.persist,
  clearAuthorProfile: requests.clear,
  searchAuthors: requests.search,
  uploadAuthorImage: requests.uploadImage,
  deleteAuthorImage: requests.deleteImage,
  getAuthorPhoto: requests.getPhoto,
}
