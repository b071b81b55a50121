import { isNull, omitBy } from 'es-toolkit'

/** Texts about a book and its author, for search engines and for the book header. */
export interface BookSeo {
  id: string
  publicationId: string
  author: string
  name: string
  briefIntroduction: string
  aboutAuthor: string
  FAQ: { question: string; answer: string }[]
  createdAt?: number | string
  modifiedAt?: number | string
}

/** The response of the server, in which the id is called `_id`. */
export type BookSeoResponse = Partial<Omit<BookSeo, 'id'> & { _id: string }>

/** Some servers send null for a text that does not exist. */
export const createBookSeo = ({ _id = '', ...texts }: BookSeoResponse): BookSeo => ({
  publicationId: '',
  author: '',
  name: '',
  briefIntroduction: '',
  aboutAuthor: '',
  FAQ: [],
  ...omitBy(texts, isNull),
  id: _id,
})
