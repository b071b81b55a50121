import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { createProfileActions } from './createProfileActions'

export const Genres: Controller = {
  path: 'rest/genre',
  actions: createProfileActions({
    plural: 'genres',
    singular: 'Genre',
    fields: ['shortDescription'],
    sources: LibraryTexts.genres,
    namesIn: ({ genres }) => genres.map((name) => ({ name, slug: encodeStringToPath(name) })),
  }),
}
