/*
 * Configures the shared profile actions for genres, which supply the names and the library texts.
 */
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { createProfileActions } from './createProfileActions'

/** Genres and the texts that describe them. */
export const Genres: Controller = {
  path: 'rest/genre',
  actions: createProfileActions({
    plural: 'genres',
    singular: 'Genre',
    textFields: ['shortDescription'],
    libraryTexts: LibraryTexts.genres,
    // Genres are plain names here, so each slug is computed from its name.
    listNames: ({ genres }) => genres.map((name) => ({ name, slug: encodeStringToPath(name) })),
  }),
}
