import { anybody, type Controller } from '../rest/Controller'

export const Publications: Controller = {
  path: 'rest/publications',
  actions: {
    'GET studyGuidesView': anybody((_, { publications }) => publications.libraryView()),
    'GET libraryViewHash': anybody((_, { publications }) => ({ hash: publications.libraryHash() })),
  },
}
