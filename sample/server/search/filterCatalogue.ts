import { groupBy } from 'es-toolkit'
import type { BookEntry } from '../../library/publishing/Publication'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import { isAvailable } from '../files/isAvailable'
import { asText } from '../rest/fields'

type Entry = Catalogue[string][number]

/** Functions that return the value to sort by, for each `sortCategory` of a request. */
const sortValues: Record<string, (entry: Entry) => string | number> = {
  name: ({ name }) => name,
  category: ({ category }) => category,
  audio: ({ audio }) => Number(audio),
  wordsCount: ({ wordsCount }) => wordsCount,
  pages: ({ wordsCount }) => wordsCount,
  lang: ({ language }) => language,
  difficulty: ({ difficulty }) => difficulty,
}

function compareValues(a: string | number, b: string | number): number {
  return typeof a === 'number' && typeof b === 'number' ? a - b : String(a).localeCompare(String(b))
}

/** A collection has no authors of its own. */
const getAuthors = (entry: Entry): BookEntry['authorList'] => ('authorList' in entry ? entry.authorList : [])

/**
 * Returns the entries that match all filters, grouped by language. With the filter `plainLibraryStructure`, they are
 * all in one list with the key "books". The books of a collection are separate entries, in addition to the collection.
 */
export function filterCatalogue(
  catalogue: Catalogue,
  filters: Record<string, unknown>,
): Record<string, Entry[]> {
  const getFilter = (name: string): string => asText(filters[name])
  const language = getFilter('filterLanguage')
  const accessStatus = getFilter('filterAccessStatus')
  const category = getFilter('filterCategory')
  const genre = getFilter('filterGenre')
  const type = getFilter('filterType')
  const authorSlug = getFilter('filterAuthorSlug')
  const authorName = getFilter('filterAuthor')
  const searchText = getFilter('filterText').toLowerCase()
  const isMatch = (entry: Entry): boolean =>
    (!language || entry.language === language) &&
    (!accessStatus || isAvailable(entry) === (accessStatus === 'Available')) &&
    (!category || entry.category === category) &&
    (!genre || entry.genres.includes(genre)) &&
    (type !== 'books' || entry.type === 'Book') &&
    (!(authorSlug || authorName) ||
      getAuthors(entry).some(({ name, slug }) => name === authorName || (slug && slug === authorSlug))) &&
    `${entry.name}\n${entry.author}`.toLowerCase().includes(searchText)

  const getSortValue = sortValues[getFilter('sortCategory')] ?? sortValues.name
  const direction = getFilter('sortOrder') === 'desc' ? -1 : 1
  const entries = Object.values(catalogue)
    .flat()
    .flatMap((entry): Entry[] => (entry.type === 'Collection' ? [entry, ...entry.items] : [entry]))
    .filter(isMatch)
    .sort((a, b) => direction * compareValues(getSortValue?.(a) ?? '', getSortValue?.(b) ?? ''))
  if (filters.plainLibraryStructure === 'true') return { books: entries }
  return groupBy(entries, (entry) => entry.language)
}
