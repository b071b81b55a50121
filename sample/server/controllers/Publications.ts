import type { BookEntry } from '../../library/publishing/Publication'
import { listAllBooks } from '../files/listAllBooks'
import { getVisibleCatalogueHash, getVisibleCatalogue } from '../files/getVisibleCatalogue'
import { LibraryTexts } from '../files/LibraryTexts'
import { createCsvResponse } from '../records/createCsvResponse'
import {
  requireAdministrator,
  allowAnyone,
  requireEditor,
  createRefusal,
  requireSession,
  type Controller,
} from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import { isRegisteredUser } from '../sessions/findAccount'
import { suggestBooks } from '../users/suggestBooks'
import { NonJsonResponse } from '../rest/NonJsonResponse'
import { filterCatalogue } from '../search/filterCatalogue'
import { searchBook } from '../search/searchBook'
import { searchLibrary } from '../search/searchLibrary'
import { getSpokenAudio } from '../speech/getSpokenAudio'
import { getStudyGuideInfo, listVisiblePublications } from './editorPublications'
import { publicationEditActions } from './publicationEditActions'

const MAX_REPORTS_PER_USER = 100
/** In characters. */
const MAX_REPORT_LENGTH = 10_000

const { text, number, primitive, object } = parsers

/** Parses a user's report of a mistake in a book. */
const parseTypoReport = object({
  version: text,
  buildNumber: primitive,
  bookId: text,
  bookTitle: text,
  bookVersion: text,
  yrnLink: text,
  description: text,
  prevText: text,
  nextText: text,
  text,
  paragraphId: text,
  paragraphNumber: primitive,
  paragraphLink: text,
  range: text,
  timestamp: number,
  fullText: text,
})

const countBooks = (books: BookEntry[]) => {
  const audioBooksCount = books.filter(({ audio }) => audio).length
  return { totalBooksCount: books.length, audioBooksCount, textBooksCount: books.length - audioBooksCount }
}

/** The catalogue, its searches and suggestions, and the actions of editors. */
export const Publications: Controller = {
  path: 'rest/publications',
  actions: {
    'GET studyGuidesView': allowAnyone(({ user }, services) => ({
      // Study guides are only in the responses to `studyMaterials` and `getBookInfo`.
      studyGuidesView: {},
      libraryView: getVisibleCatalogue(services, user),
    })),

    'GET libraryViewHash': allowAnyone(({ user }, services) => ({
      hash: getVisibleCatalogueHash(services, user),
    })),

    'GET studyMaterials': requireSession(({ user }, { state }) => ({
      rows: [
        ...listVisiblePublications(state.studyCourses, user),
        ...listVisiblePublications(state.studyGuides, user),
      ],
    })),

    'GET getNewBookIds': allowAnyone(() => LibraryTexts.newBooks),

    'GET categoryInfo': allowAnyone(({ origin }) => ({
      categoryInfo: LibraryTexts.categories.map(({ quotes, ...category }) => ({
        ...category,
        quotes: quotes.map(({ work, ...quote }) => ({ ...quote, link: `${origin}/${work}/` })),
      })),
    })),

    'GET getSuggestions': requireSession(({ user }, services) => {
      if (!isRegisteredUser(user)) return {}
      user.suggestions ??= suggestBooks(user, services)
      return user.suggestions.length
        ? { en: user.suggestions.map((id) => ({ id, type: 'SuggestedBook' })) }
        : {}
    }),

    'POST generateSuggestions': requireSession(({ user }, services) => {
      if (isRegisteredUser(user)) user.suggestions = suggestBooks(user, services)
    }),

    'GET getBookInfo': allowAnyone(({ data, user }, services) => {
      const book = listAllBooks(getVisibleCatalogue(services, user)).find(({ id }) => id === data.id)
      if (!book) return createRefusal('This book was not found.')
      const { id, name, author, publish } = book
      return {
        // The id of the book in YRN, the book markup system. The sample books are not there.
        book: { id, name, author, yrnId: '', publish },
        ...getStudyGuideInfo(services.state, id, user),
      }
    }),

    'GET searchFilteredBooks': requireSession(({ data, user }, services) => {
      const libraryData = filterCatalogue(getVisibleCatalogue(services, user), data)
      const books = Object.values(libraryData)
        .flat()
        .filter((entry) => entry.type === 'Book')
      return { libraryData, booksCount: countBooks(books), categories: [] }
    }),

    'POST createReport': requireAdministrator(({ data, user }, services) => {
      const publications = filterCatalogue(getVisibleCatalogue(services, user), asRecord(data.filter))
      return createCsvResponse([
        ['Id', 'Title', 'Author', 'Type', 'Language', 'Category', 'Status', 'Words'],
        ...Object.values(publications)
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

    'GET getPublicationsCountByCategories': allowAnyone(({ user }, services) => {
      // The pages of the categories show only English publications. The books of a collection count for its category.
      const counts = new Map<string, number>()
      for (const entry of getVisibleCatalogue(services, user).en ?? []) {
        const booksInEntry = entry.type === 'Collection' ? entry.items.length : 1
        counts.set(entry.category, (counts.get(entry.category) ?? 0) + booksInEntry)
      }
      return Object.fromEntries(counts)
    }),

    'POST typoReport': requireSession(({ data, user }, { state }) => {
      const ownReports = state.typoReports.filter(({ userId }) => userId === user.id)
      if (ownReports.length >= MAX_REPORTS_PER_USER) return createRefusal('You have sent too many reports.')
      if (JSON.stringify(data).length > MAX_REPORT_LENGTH) return createRefusal('This report is too long.')
      state.typoReports.push({ ...parseTypoReport(data), userId: user.id })
      return {}
    }),

    'GET searchText': allowAnyone(async ({ data, user }, services) => {
      const indexes = await services.textIndexes.load()
      const books = listAllBooks(getVisibleCatalogue(services, user))
      // A search term that looks like JSON was parsed with the query. Turn it back into text.
      const text = typeof data.text === 'string' ? data.text : JSON.stringify(data.text ?? '')
      const publicationId = asText(data.publicationId)
      if (publicationId) {
        const isVisible = books.some(({ id }) => id === publicationId)
        // Without indexes, nothing is found. So the response to a user who cannot see the book is empty.
        return searchBook(isVisible ? indexes : [], {
          publicationId,
          text,
          // In a query, 0 is the string "0", which counts as true.
          from: data.from ? Number(data.from) : undefined,
        })
      }
      return searchLibrary(indexes, books, {
        language: asText(data.language) || 'en',
        text,
        categories: Array.isArray(data.categories) ? data.categories : [],
        page: Number(data.page) || 0,
      })
    }),

    'GET createTtsAudio': requireSession(async ({ data }, { publications }) => {
      const audio = await getSpokenAudio(publications, asText(data.text), asText(data.lang))
      // The client accepts no other type. Browsers detect the real format, AAC or WAV, by themselves.
      return new NonJsonResponse({ 'Content-Type': 'audio/mpeg' }, audio)
    }),

    ...publicationEditActions,

    // Saves nothing. No page of the application sends this request.
    'GET savestudyguide': requireEditor(() => ({})),
  },
}
