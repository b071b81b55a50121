import { LibraryTexts } from '../files/LibraryTexts'
import type { Controller } from '../rest/Controller'
import { profileActions } from './profileActions'

export const Authors: Controller = {
  path: 'rest/author',
  actions: profileActions({
    sources: LibraryTexts.authors,
    plural: 'authors',
    idField: 'authorId',
    belongs: ({ authorList }, { slug }) => authorList.some((author) => author.slug === slug),
  }),
}
