import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { profileActions } from './profileActions'

export const Genres: Controller = {
  path: 'rest/genre',
  actions: profileActions({
    sources: LibraryTexts.genres,
    plural: 'genres',
    idField: 'genreId',
    belongs: ({ genres }, { name }) => genres.includes(name),
  }),
}
