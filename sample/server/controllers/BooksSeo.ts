import type { BookEntry } from '../../library/publishing/Publication'
import { listAllBooks } from '../files/listAllBooks'
import { getVisibleCatalogue } from '../files/getVisibleCatalogue'
import { isAvailable } from '../files/isAvailable'
import { LibraryTexts } from '../files/LibraryTexts'
import { updateTexts, parseQuestions } from '../records/updateTexts'
import { filterAndSort, getPage } from '../records/filterAndSort'
import { toCsv } from '../records/toCsv'
import { addOrRewriteQuestion, toQuestion, textGenerator } from '../records/textGenerator'
import { requireAdministrator, allowAnyone, createRefusal, type Controller } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import type { Services } from '../Services'
import type { Account, DescriptionTexts } from '../state/SampleState'

const fields = ['briefIntroduction', 'aboutAuthor']
const unknown = createRefusal('This book was not found.')

const listBooks = (services: Services, user?: Account): BookEntry[] =>
  listAllBooks(getVisibleCatalogue(services, user))
const findBook = (services: Services, id: unknown, user?: Account): BookEntry | undefined =>
  listBooks(services, user).find((book) => book.id === id)

function textsOf({ id }: BookEntry, { state }: Services): DescriptionTexts | undefined {
  const introduction = LibraryTexts.introductions.find(({ publicationId }) => publicationId === id)
  return state.written.books[id] ?? (introduction && { ...introduction })
}

function toRecord(book: BookEntry, texts: DescriptionTexts = {}) {
  const { id, name, author, date, slug, accessStatus } = book
  const time = Date.parse(date)
  const { briefIntroduction = '', aboutAuthor = '', FAQ = [] } = texts
  return {
    _id: `seo-${id}`,
    publicationId: id,
    name,
    author,
    briefIntroduction,
    aboutAuthor,
    FAQ,
    createdAt: time,
    modifiedAt: time,
    meta: { slug, accessStatus },
  }
}

function search(data: Record<string, unknown>, services: Services, user: Account): BookEntry[] {
  const { accessStatus } = data
  const books = listBooks(services, user).filter(
    (book) => !accessStatus || isAvailable(book) === (accessStatus === 'Available'),
  )
  return filterAndSort(books, data, ({ name, author }) => [name, author])
}

function generate(book: BookEntry, services: Services, user: Account): DescriptionTexts {
  const others = listBooks(services, user).filter(({ author }) => author === book.author)
  return {
    briefIntroduction: textGenerator.createDescription(book.name, [book]),
    aboutAuthor: textGenerator.createDescription(book.author, others),
    FAQ: textGenerator.createQuestions([book]).map(toQuestion),
  }
}

export const BooksSeo: Controller = {
  path: 'rest/booksSeo',
  actions: {
    'GET getBookById': allowAnyone(({ data, user }, services) => {
      const book = findBook(services, data.id, user)
      if (!book) return {}
      const texts = textsOf(book, services)
      if (user?.adminRole) return toRecord(book, texts)
      const isWritten = [...fields, 'FAQ'].some((field) => texts?.[field]?.length)
      const { meta: _, ...record } = toRecord(book, texts)
      return isWritten ? record : {}
    }),
    'GET search': requireAdministrator(({ data, user }, services) => {
      const found = search(data, services, user)
      const books = getPage(found, data).map((book) => {
        const texts = textsOf(book, services)
        const { id: _id, name, author } = book
        return { _id, name, author, ...(texts && { bookSeo: toRecord(book, texts) }) }
      })
      return { totalBooks: found.length, books }
    }),
    'POST saveBook': requireAdministrator(({ data, user }, services) => {
      const book = findBook(services, data.publicationId, user)
      if (!book) return unknown
      const texts = updateTexts({}, fields, data)
      services.state.written.books[book.id] = texts
      return toRecord(book, texts)
    }),

    'POST generateAllAIFields': requireAdministrator(({ data, user }, services) => {
      const book = findBook(services, data.bookId, user)
      return book ? toRecord(book, generate(book, services, user)) : unknown
    }),
    'POST generateFieldByAI': requireAdministrator(({ data, user }, services) => {
      const book = findBook(services, data.bookId, user)
      return (book && generate(book, services, user)[asText(data.field)]) ?? unknown
    }),
    'POST generateFAQFieldByAI': requireAdministrator(({ data, user }, services) => {
      const book = findBook(services, data.bookId, user)
      return book ? addOrRewriteQuestion(parseQuestions(data.faq), data.questionIndex, [book]) : unknown
    }),

    'POST gatherBooksReport': requireAdministrator(({ data, user }, services) =>
      toCsv([
        ['Title', 'Author', 'Status', 'Brief introduction', 'About author', 'Questions'],
        ...search(asRecord(data.filters), services, user).map((book) => {
          const { briefIntroduction, aboutAuthor, FAQ } = toRecord(book, textsOf(book, services))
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
