import { booksOf } from '../files/booksOf'
import { LibraryTexts } from '../files/LibraryTexts'
import { anybody, type Controller } from '../rest/Controller'

export const BooksSeo: Controller = {
  path: 'rest/booksSeo',
  actions: {
    'GET getBookById': anybody(({ data }, { publications }) => {
      const introduction = LibraryTexts.introductions.find(({ publicationId }) => publicationId === data.id)
      const book = booksOf(publications.catalogue()).find(({ id }) => id === data.id)
      if (!introduction || !book) return {}
      const time = Date.parse(book.date)
      const { name, author } = book
      return { _id: `seo-${book.id}`, name, author, ...introduction, createdAt: time, modifiedAt: time }
    }),
  },
}
