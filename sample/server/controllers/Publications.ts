import type { BookEntry } from '../../library/publishing/Publication'
import { booksOf } from '../files/booksOf'
import { hashView, viewCatalogue } from '../files/catalogueView'
import { LibraryTexts } from '../files/LibraryTexts'
import { toCsv } from '../records/toCsv'
import { administrator, anybody, editor, refusal, session, type Controller } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'
import { form } from '../rest/form'
import { suggestBooks } from '../readers/suggestBooks'
import { RestReply } from '../rest/RestReply'
import { findBooks } from '../search/findBooks'
import { searchBook } from '../search/searchBook'
import { searchLibrary } from '../search/searchLibrary'
import { speakWords } from '../speech/speakWords'
import { describeGuides, listMaterials } from './ownMaterials'
import { publicationEdits } from './publicationEdits'

const maxReports = 100
const longestReport = 10_000

const { text, number, plain, record } = form

/** What the application writes down of a passage and its reader. */
const readReport = record({
  version: text,
  buildNumber: plain,
  bookId: text,
  bookTitle: text,
  bookVersion: text,
  yrnLink: text,
  description: text,
  prevText: text,
  nextText: text,
  text,
  paragraphId: text,
  paragraphNumber: plain,
  paragraphLink: text,
  range: text,
  timestamp: number,
  fullText: text,
})

const count = (books: BookEntry[]) => {
  const audioBooksCount = books.filter(({ audio }) => audio).length
  return { totalBooksCount: books.length, audioBooksCount, textBooksCount: books.length - audioBooksCount }
}

export const Publications: Controller = {
  path: 'rest/publications',
  actions: {
    'GET studyGuidesView': anybody(({ user }, services) => ({
      studyGuidesView: {},
      libraryView: viewCatalogue(services, user),
    })),

    'GET libraryViewHash': anybody(({ user }, services) => ({ hash: hashView(services, user) })),

    'GET studyMaterials': session(({ user }, { state }) => ({
      rows: [...listMaterials(state.studyCourses, user), ...listMaterials(state.studyGuides, user)],
    })),

    'GET getNewBookIds': anybody(() => LibraryTexts.newBooks),

    'GET categoryInfo': anybody(({ origin }) => ({
      categoryInfo: LibraryTexts.categories.map(({ quotes, ...category }) => ({
        ...category,
        quotes: quotes.map(({ work, ...quote }) => ({ ...quote, link: `${origin}/${work}/` })),
      })),
    })),

    'GET getSuggestions': session(({ user }, services) => {
      if (user.active !== 'Approved') return {}
      user.suggestions ??= suggestBooks(user, services)
      return user.suggestions.length
        ? { en: user.suggestions.map((id) => ({ id, type: 'SuggestedBook' })) }
        : {}
    }),

    'POST generateSuggestions': session(({ user }, services) => {
      if (user.active === 'Approved') user.suggestions = suggestBooks(user, services)
    }),

    'GET getBookInfo': anybody(({ data, user }, services) => {
      const found = booksOf(viewCatalogue(services, user)).find(({ id }) => id === data.id)
      if (!found) return refusal('This book was not found.')
      const { id, name, author, publish } = found
      return { book: { id, name, author, yrnId: '', publish }, ...describeGuides(services.state, id, user) }
    }),

    'GET searchFilteredBooks': session(({ data, user }, services) => {
      const libraryData = findBooks(viewCatalogue(services, user), data)
      const books = Object.values(libraryData)
        .flat()
        .filter((entry) => entry.type === 'Book')
      return { libraryData, booksCount: count(books), categories: [] }
    }),

    'POST createReport': administrator(({ data, user }, services) => {
      const found = findBooks(viewCatalogue(services, user), recordOf(data.filter))
      return toCsv([
        ['Id', 'Title', 'Author', 'Type', 'Language', 'Category', 'Status', 'Words'],
        ...Object.values(found)
          .flat()
          .map(({ id, name, author, type, language, category, accessStatus, wordsCount }) => [
            id,
            name,
            author,
            type,
            language,
            category,
            accessStatus,
            wordsCount,
          ]),
      ])
    }),

    'GET getPublicationsCountByCategories': anybody(({ user }, services) => {
      // As the pages of the categories count: English works, and those of a collection with the collection.
      const counts = new Map<string, number>()
      for (const entry of viewCatalogue(services, user).en ?? []) {
        const added = entry.type === 'Collection' ? entry.items.length : 1
        counts.set(entry.category, (counts.get(entry.category) ?? 0) + added)
      }
      return Object.fromEntries(counts)
    }),

    'POST typoReport': session(({ data, user }, { state }) => {
      const held = state.typoReports.filter(({ userId }) => userId === user.id)
      if (held.length >= maxReports || JSON.stringify(data).length > longestReport) {
        return refusal('This report could not be saved.')
      }
      state.typoReports.push({ ...readReport(data), userId: user.id })
      return {}
    }),

    'GET searchText': anybody(async ({ data, user }, services) => {
      const indexes = await services.texts.read()
      const books = booksOf(viewCatalogue(services, user))
      // What looks like a record in a query has become one.
      const text = typeof data.text === 'string' ? data.text : JSON.stringify(data.text ?? '')
      const publicationId = textOf(data.publicationId)
      if (publicationId) {
        const isShown = books.some(({ id }) => id === publicationId)
        return searchBook(isShown ? indexes : [], {
          publicationId,
          text,
          from: data.from ? Number(data.from) : undefined,
        })
      }
      return searchLibrary(indexes, books, {
        language: textOf(data.language) || 'en',
        text,
        categories: Array.isArray(data.categories) ? data.categories : [],
        page: Number(data.page) || 0,
      })
    }),

    'GET createTtsAudio': session(async ({ data }, { publications }) => {
      const sound = await speakWords(publications, textOf(data.text), textOf(data.lang))
      return new RestReply({ 'Content-Type': 'audio/mpeg' }, sound)
    }),

    ...publicationEdits,

    'GET savestudyguide': editor(() => ({})),
  },
}
