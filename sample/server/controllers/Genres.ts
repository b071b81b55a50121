import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { profileActions } from './profileActions'

export const Genres: Controller = {
  path: 'rest/genre',
  actions: profileActions({
    plural: 'genres',
    singular: 'Genre',
    fields: ['shortDescription'],
    sources: LibraryTexts.genres,
    namesIn: ({ genres }) => genres.map((name) => ({ name, slug: encodeStringToPath(name) })),
  }),
}
