import { omit } from 'es-toolkit'
import type { BookEntry } from '../../library/publishing/Publication'
import { listAllBooks } from '../files/listAllBooks'
import { getVisibleCatalogue } from '../files/getVisibleCatalogue'
import { isAvailable, matchesStatusFilter } from '../files/isAvailable'
import { LibraryTexts } from '../files/LibraryTexts'
import { parseDescriptionTexts, parseQuestions } from '../records/parseDescriptionTexts'
import { filterAndSort, paginate } from '../records/filterAndSort'
import { createCsvResponse } from '../records/createCsvResponse'
import { addOrRewriteQuestion, toQuestion, textGenerator } from '../records/textGenerator'
import { requireAdministrator, allowAnyone, createRefusal, type Controller } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { Services } from '../Services'
import type { Account, DescriptionTexts } from '../state/SampleState'

const textFields = ['briefIntroduction', 'aboutAuthor']
const bookNotFound = createRefusal('This book was not found.')

const listVisibleBooks = (services: Services, user?: Account): BookEntry[] =>
  listAllBooks(getVisibleCatalogue(services, user))
const findVisibleBook = (services: Services, id: unknown, user?: Account): BookEntry | undefined =>
  listVisibleBooks(services, user).find((book) => book.id === id)

/** Returns the texts that an administrator has saved, otherwise those that belong to the sample library. */
function findBookTexts({ id }: BookEntry, { state }: Services): DescriptionTexts | undefined {
  const introduction = LibraryTexts.introductions.find(({ publicationId }) => publicationId === id)
  // TypeScript accepts only a copy as `DescriptionTexts`, because `introduction` has the type of an interface.
  return state.written.books[id] ?? (introduction && { ...introduction })
}

/** Builds the record in which the client receives the texts about a book. */
function toBookSeo(book: BookEntry, texts: DescriptionTexts = {}) {
  const { id, name, author, date, slug, accessStatus } = book
  const publishedAt = Date.parse(date)
  const { briefIntroduction = '', aboutAuthor = '', FAQ = [] } = texts
  return {
    _id: `seo-${id}`,
    publicationId: id,
    name,
    author,
    briefIntroduction,
    aboutAuthor,
    FAQ,
    createdAt: publishedAt,
    modifiedAt: publishedAt,
    meta: { slug, accessStatus },
  }
}

function searchBooks(filters: Record<string, unknown>, services: Services, user: Account): BookEntry[] {
  const books = listVisibleBooks(services, user).filter((book) =>
    matchesStatusFilter(isAvailable(book), filters.accessStatus),
  )
  return filterAndSort(books, filters, ({ name, author }) => [name, author])
}

function generateTexts(book: BookEntry, services: Services, user: Account): DescriptionTexts {
  const booksByAuthor = listVisibleBooks(services, user).filter(({ author }) => author === book.author)
  return {
    briefIntroduction: textGenerator.createDescription(book.name, [book]),
    aboutAuthor: textGenerator.createDescription(book.author, booksByAuthor),
    FAQ: textGenerator.createQuestions([book]).map(toQuestion),
  }
}

/** Texts about books and their authors, which administrators edit. The client calls these records "book SEO". */
export const BooksSeo: Controller = {
  path: 'rest/booksSeo',
  actions: {
    'GET getBookById': allowAnyone(({ data, user }, services) => {
      const book = findVisibleBook(services, data.id, user)
      if (!book) return {}
      const texts = findBookTexts(book, services)
      // Administrators receive the record even if it has no texts yet, so that they can write some.
      if (user?.adminRole) return toBookSeo(book, texts)
      const hasTexts = [...textFields, 'FAQ'].some((field) => texts?.[field]?.length)
      // Only the page on which administrators edit the texts uses `meta`.
      return hasTexts ? omit(toBookSeo(book, texts), ['meta']) : {}
    }),
    'GET search': requireAdministrator(({ data, user }, services) => {
      const matches = searchBooks(data, services, user)
      const books = paginate(matches, data).map((book) => {
        const texts = findBookTexts(book, services)
        const { id: _id, name, author } = book
        return { _id, name, author, ...(texts && { bookSeo: toBookSeo(book, texts) }) }
      })
      return { totalBooks: matches.length, books }
    }),
    'POST saveBook': requireAdministrator(({ data, user }, services) => {
      const book = findVisibleBook(services, data.publicationId, user)
      if (!book) return bookNotFound
      const texts = parseDescriptionTexts(textFields, data)
      services.state.written.books[book.id] = texts
      return toBookSeo(book, texts)
    }),

    'POST generateAllAIFields': requireAdministrator(({ data, user }, services) => {
      const book = findVisibleBook(services, data.bookId, user)
      return book ? toBookSeo(book, generateTexts(book, services, user)) : bookNotFound
    }),
    'POST generateFieldByAI': requireAdministrator(({ data, user }, services) => {
      const book = findVisibleBook(services, data.bookId, user)
      if (!book) return bookNotFound
      const text = generateTexts(book, services, user)[asText(data.field)]
      return text ?? createRefusal('This text cannot be generated.')
    }),
    'POST generateFAQFieldByAI': requireAdministrator(({ data, user }, services) => {
      const book = findVisibleBook(services, data.bookId, user)
      return book ? addOrRewriteQuestion(parseQuestions(data.faq), data.questionIndex, [book]) : bookNotFound
    }),

    'POST gatherBooksReport': requireAdministrator(({ data, user }, services) =>
      createCsvResponse([
        ['Title', 'Author', 'Status', 'Brief introduction', 'About author', 'Questions'],
        ...searchBooks(asRecord(data.filters), services, user).map((book) => {
          const { briefIntroduction, aboutAuthor, FAQ } = toBookSeo(book, findBookTexts(book, services))
          return [
            book.name,
            book.author,
            book.accessStatus,
            asText(briefIntroduction),
            asText(aboutAuthor),
            FAQ.length,
          ]
        }),
      ]),
    ),
  },
}
