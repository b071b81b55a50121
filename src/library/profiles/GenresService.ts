import { createProfileRequests, type Profile } from '@/library/profiles/createProfileRequests'

const noGenres: { totalGenres: number; genres: Profile[] } = { totalGenres: 0, genres: [] }
/** The same requests as `GenresService`, for code that handles authors and genres in the same way. */
export const genreRequests = createProfileRequests<Profile, typeof noGenres>('Genres', noGenres)

export const GenresService = {
  getGenreProfileById: genreRequests.fetchById,
  getGenreProfileBySlug: genreRequests.fetchBySlug,
  persistGenreProfile: genreRequests.save,
  clearGenreProfile: genreRequests.clear,
  searchGenres: genreRequests.search,
  uploadGenreImage: genreRequests.uploadImage,
  deleteGenreImage: genreRequests.deleteImage,
  getGenrePhoto: genreRequests.getPhotoUrl,
}
