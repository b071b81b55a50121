import { createProfileRequests, type Profile } from '@/library/profiles/createProfileRequests'

const noGenres: { totalGenres: number; genres: Profile[] } = { totalGenres: 0, genres: [] }
const requests = createProfileRequests<Profile, typeof noGenres>('Genres', noGenres)

export const GenresService = {
  getGenreProfileById: requests.getById,
  getGenreProfileBySlug: requests.getBySlug,
  persistGenreProfile: requests.persist,
  clearGenreProfile: requests.clear,
  searchGenres: requests.search,
  uploadGenreImage: requests.uploadImage,
  deleteGenreImage: requests.deleteImage,
  getGenrePhoto: requests.getPhoto,
}
