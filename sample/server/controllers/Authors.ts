import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { createProfileActions } from './createProfileActions'

export const Authors: Controller = {
  path: 'rest/author',
  actions: createProfileActions({
    plural: 'authors',
    singular: 'Author',
    fields: ['lifePeriod', 'shortDescription', 'BIO'],
    sources: LibraryTexts.authors,
    namesIn: ({ authorList }) => authorList,
  }),
}
