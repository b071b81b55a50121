import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { BookEntry } from '../../library/publishing/Publication'
import { createPassageWithText } from './createPassage'
import { toSearchQuery } from './toSearchQuery'
import { listCategories } from './listCategories'
import { hasWords, parseQuery, type ParsedQuery } from './parseQuery'
import { detectScript, splitWords, usesScript } from './terms'
import type { TextIndex } from './TextIndex'

const booksOfPage = 10
const passagesAtFirst = 3

interface Choice {
  name: string
  /** None for the whole category. */
  genres: string[]
}

export interface LibrarySearch {
  language: string
  text: string
  /** None for all books. */
  categories: Choice[]
  page: number
}

const isChosen = (choices: Choice[], { category, genres }: BookEntry): boolean => {
  const choice = choices.find(({ name }) => name === encodeStringToPath(category))
  return Boolean(choice && (!choice.genres.length || choice.genres.some((genre) => genres.includes(genre))))
}

/** Whether the words may mean the book itself. */
function isNamed({ name, author }: BookEntry, { words, phrases }: ParsedQuery, index: TextIndex): boolean {
  const named = new Set(
    splitWords(`${name} ${author}`, index.language).flatMap((word) => index.getTextTerms(word)),
  )
  return [...words, ...phrases.flat()].every((word) =>
    index.getQueryTerms(word).some((term) => named.has(term)),
  )
}

/** Who types another script than that of the chosen language means all works in it. */
export function searchLibrary(
  indexes: TextIndex[],
  books: BookEntry[],
  { language, text, categories, page }: LibrarySearch,
): object {
  const listed = listCategories(books.filter((book) => book.language === language))
  if (!hasWords(parseQuery(text, language)))
    return { totalResults: 0, books: 0, results: [], categories: listed }
  const script = detectScript(text)
  const isOwnScript = usesScript(language, script)
  const searched = indexes.filter((index) =>
    isOwnScript ? index.language === language : usesScript(index.language, script),
  )
  const shownIds = new Set(books.map(({ id }) => id))
  const isSearched = (book: BookEntry): boolean =>
    shownIds.has(book.id) && (!isOwnScript || !categories.length || isChosen(categories, book))
  const found = searched
    .flatMap((index) => {
      const query = parseQuery(text, index.language)
      return index
        .search(query, isSearched)
        .map((finds) => ({ ...finds, index, query, isNamed: isNamed(finds.book, query, index) }))
    })
    .toSorted(
      (a, b) =>
        Number(b.hasExactWords) - Number(a.hasExactWords) ||
        Number(b.isNamed) - Number(a.isNamed) ||
        b.relevance - a.relevance,
    )
  const shown = found.slice(page * booksOfPage, (page + 1) * booksOfPage)
  return {
    totalResults: found.reduce((sum, { paragraphs }) => sum + paragraphs.length, 0),
    books: found.length,
    results: shown.map(({ book, paragraphs, index, query, ...finds }) => ({
      publicationId: book.id,
      slug: book.slug ?? book.id,
      title: book.name,
      author: book.author,
      category: book.category,
      totalResults: paragraphs.length,
      query: toSearchQuery(finds, query),
      passages: paragraphs
        .slice(0, passagesAtFirst)
        .map((paragraph) => createPassageWithText(paragraph, book, query, index)),
    })),
    categories: listed,
  }
}
