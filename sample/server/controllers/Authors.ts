import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { createProfileActions } from './createProfileActions'

/** Authors and the texts that describe them. */
export const Authors: Controller = {
  path: 'rest/author',
  actions: createProfileActions({
    plural: 'authors',
    singular: 'Author',
    textFields: ['lifePeriod', 'shortDescription', 'BIO'],
    libraryTexts: LibraryTexts.authors,
    listNames: ({ authorList }) => authorList,
  }),
}
