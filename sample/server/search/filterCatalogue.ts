import { groupBy } from 'es-toolkit'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import { isAvailable, matchesStatusFilter } from '../files/isAvailable'
import { asText } from '../rest/fields'

type Entry = Catalogue[string][number]

const getName = ({ name }: Entry): string => name

/** Functions that return the value to sort by, for each `sortCategory` of a request. */
const sortValues: Record<string, (entry: Entry) => string | number> = {
  name: getName,
  category: ({ category }) => category,
  audio: ({ audio }) => Number(audio),
  wordsCount: ({ wordsCount }) => wordsCount,
  // The catalogue has no page counts, but a book with more words has more pages.
  pages: ({ wordsCount }) => wordsCount,
  lang: ({ language }) => language,
  difficulty: ({ difficulty }) => difficulty,
}

function compareValues(a: string | number, b: string | number): number {
  return typeof a === 'number' && typeof b === 'number' ? a - b : String(a).localeCompare(String(b))
}

/** Returns whether one of the authors has this name or slug. A collection has no authors of its own. */
function isByAuthor(entry: Entry, authorName: string, authorSlug: string): boolean {
  const authors = entry.type === 'Book' ? entry.authorList : []
  return authors.some(({ name, slug }) => name === authorName || (slug && slug === authorSlug))
}

/** Creates a function that returns whether an entry matches all filters of a request. Empty filters are ignored. */
function createFilter(getFilter: (name: string) => string): (entry: Entry) => boolean {
  const language = getFilter('filterLanguage')
  const accessStatus = getFilter('filterAccessStatus')
  const category = getFilter('filterCategory')
  const genre = getFilter('filterGenre')
  const wantsOnlyBooks = getFilter('filterType') === 'books'
  const authorSlug = getFilter('filterAuthorSlug')
  const authorName = getFilter('filterAuthor')
  const searchText = getFilter('filterText').toLowerCase()
  return (entry) => {
    if (language && entry.language !== language) return false
    if (!matchesStatusFilter(isAvailable(entry), accessStatus)) return false
    if (category && entry.category !== category) return false
    if (genre && !entry.genres.includes(genre)) return false
    if (wantsOnlyBooks && entry.type !== 'Book') return false
    if ((authorName || authorSlug) && !isByAuthor(entry, authorName, authorSlug)) return false
    return `${entry.name}\n${entry.author}`.toLowerCase().includes(searchText)
  }
}

/** Lists all entries of the catalogue. The books of a collection follow it as separate entries. */
const listEntries = (catalogue: Catalogue): Entry[] =>
  Object.values(catalogue)
    .flat()
    .flatMap((entry): Entry[] => (entry.type === 'Collection' ? [entry, ...entry.items] : [entry]))

/**
 * Returns the entries that match all filters, sorted and grouped by language. With the filter `plainLibraryStructure`,
 * they are all in one list with the key "books".
 */
export function filterCatalogue(
  catalogue: Catalogue,
  filters: Record<string, unknown>,
): Record<string, Entry[]> {
  const getFilter = (name: string): string => asText(filters[name])
  const getSortValue = sortValues[getFilter('sortCategory')] ?? getName
  const direction = getFilter('sortOrder') === 'desc' ? -1 : 1
  const entries = listEntries(catalogue)
    .filter(createFilter(getFilter))
    .sort((a, b) => direction * compareValues(getSortValue(a), getSortValue(b)))
  if (filters.plainLibraryStructure === 'true') return { books: entries }
  return groupBy(entries, (entry) => entry.language)
}
