/** The texts about a book that search engines and curious readers find. */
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

export type BookSeoResponse = Partial<Omit<BookSeo, 'id'> & { _id: string }>

export const createBookSeo = ({ _id = '', ...texts }: BookSeoResponse): BookSeo => ({
  publicationId: '',
  author: '',
  name: '',
  briefIntroduction: '',
  aboutAuthor: '',
  FAQ: [],
  ...texts,
  id: _id,
})
