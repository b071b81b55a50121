import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { profileActions } from './profileActions'

export const Authors: Controller = {
  path: 'rest/author',
  actions: profileActions({
    plural: 'authors',
    singular: 'Author',
    fields: ['lifePeriod', 'shortDescription', 'BIO'],
    sources: LibraryTexts.authors,
    namesIn: ({ authorList }) => authorList,
  }),
}
