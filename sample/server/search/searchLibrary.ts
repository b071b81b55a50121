import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { BookEntry } from '../../library/publishing/Publication'
import { createPassageWithText } from './createPassage'
import { listCategories } from './listCategories'
import { hasWords, parseQuery, type ParsedQuery } from './parseQuery'
import { detectScript, splitWords, usesScript } from './terms'
import type { BookMatches, TextIndex } from './TextIndex'
import { toSearchQuery } from './toSearchQuery'

const booksPerPage = 10
/** The number of passages that are shown for each book. */
const passagesPerBook = 3

interface CategoryFilter {
  /** The name of the category, as it is written in URLs. */
  name: string
  /** Empty for the whole category. */
  genres: string[]
}

export interface LibrarySearch {
  language: string
  text: string
  /** Empty for all books. */
  categories: CategoryFilter[]
  page: number
}

function matchesCategoryFilters({ category, genres }: BookEntry, filters: CategoryFilter[]): boolean {
  const filter = filters.find(({ name }) => name === encodeStringToPath(category))
  return Boolean(filter && (!filter.genres.length || filter.genres.some((genre) => genres.includes(genre))))
}

/** Whether all words of the query are in the title or in the author's name. */
function matchesTitleOrAuthor(
  { name, author }: BookEntry,
  { words, phrases }: ParsedQuery,
  index: TextIndex,
): boolean {
  const titleTerms = new Set(
    splitWords(`${name} ${author}`, index.language).flatMap((word) => index.getTextTerms(word)),
  )
  return [...words, ...phrases.flat()].every((word) =>
    index.getQueryTerms(word).some((term) => titleTerms.has(term)),
  )
}

interface RankedMatches extends BookMatches {
  index: TextIndex
  query: ParsedQuery
  isTitleMatch: boolean
}

/** Sorts books with exactly the entered words first, then those with a matching title or author. */
const compareMatches = (a: RankedMatches, b: RankedMatches): number =>
  Number(b.hasExactWords) - Number(a.hasExactWords) ||
  Number(b.isTitleMatch) - Number(a.isTitleMatch) ||
  b.relevance - a.relevance

/** Creates the search result for a book, with its first passages. */
const createBookResult = ({ book, paragraphs, index, query, ...matches }: RankedMatches): object => ({
  publicationId: book.id,
  slug: book.slug ?? book.id,
  title: book.name,
  author: book.author,
  category: book.category,
  totalResults: paragraphs.length,
  query: toSearchQuery(matches, query),
  passages: paragraphs
    .slice(0, passagesPerBook)
    .map((paragraph) => createPassageWithText(paragraph, book, query, index)),
})

/**
 * Searches the given books in the chosen language. If the text is in a script that this language does not use,
 * searches all languages with that script, and ignores the chosen categories, because they belong to the language.
 * Returns one page of books, and the categories of the language.
 */
export function searchLibrary(
  indexes: TextIndex[],
  books: BookEntry[],
  { language, text, categories, page }: LibrarySearch,
): object {
  const languageCategories = listCategories(books.filter((book) => book.language === language))
  if (!hasWords(parseQuery(text, language))) {
    return { totalResults: 0, books: 0, results: [], categories: languageCategories }
  }
  const script = detectScript(text)
  const isScriptOfLanguage = usesScript(language, script)
  const searchedIndexes = indexes.filter((index) =>
    isScriptOfLanguage ? index.language === language : usesScript(index.language, script),
  )
  const searchableIds = new Set(books.map(({ id }) => id))
  const isSearched = (book: BookEntry): boolean =>
    searchableIds.has(book.id) &&
    (!isScriptOfLanguage || !categories.length || matchesCategoryFilters(book, categories))
  const matchingBooks = searchedIndexes
    .flatMap((index) => {
      const query = parseQuery(text, index.language)
      return index.search(query, isSearched).map((matches): RankedMatches => ({
        ...matches,
        index,
        query,
        isTitleMatch: matchesTitleOrAuthor(matches.book, query, index),
      }))
    })
    .toSorted(compareMatches)
  const pageOfBooks = matchingBooks.slice(page * booksPerPage, (page + 1) * booksPerPage)
  return {
    totalResults: matchingBooks.reduce((sum, { paragraphs }) => sum + paragraphs.length, 0),
    books: matchingBooks.length,
    results: pageOfBooks.map(createBookResult),
    categories: languageCategories,
  }
}
