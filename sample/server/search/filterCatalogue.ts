import { groupBy } from 'es-toolkit'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import type { BookEntry } from '../../library/publishing/Publication'
import { isAvailable } from '../files/isAvailable'
import { asText } from '../rest/fields'

type Entry = Catalogue[string][number]

const sortValues: Record<string, (entry: Entry) => string | number> = {
  name: ({ name }) => name,
  category: ({ category }) => category,
  audio: ({ audio }) => Number(audio),
  wordsCount: ({ wordsCount }) => wordsCount,
  pages: ({ wordsCount }) => wordsCount,
  lang: ({ language }) => language,
  difficulty: ({ difficulty }) => difficulty,
}

function compare(one: string | number, other: string | number): number {
  return typeof one === 'number' && typeof other === 'number'
    ? one - other
    : String(one).localeCompare(String(other))
}

const authorsOf = (entry: Entry): BookEntry['authorList'] => ('authorList' in entry ? entry.authorList : [])

/** The works that meet all conditions, by their language or in one list; books of a collection stand for themselves too. */
export function filterCatalogue(
  catalogue: Catalogue,
  filters: Record<string, unknown>,
): Record<string, Entry[]> {
  const asked = (name: string): string => asText(filters[name])
  const term = asked('filterText').toLowerCase()
  const conditions: ((entry: Entry) => boolean)[] = [
    ({ language }) => !asked('filterLanguage') || language === asked('filterLanguage'),
    (entry) =>
      !asked('filterAccessStatus') || isAvailable(entry) === (asked('filterAccessStatus') === 'Available'),
    ({ category }) => !asked('filterCategory') || category === asked('filterCategory'),
    ({ genres }) => !asked('filterGenre') || genres.includes(asked('filterGenre')),
    ({ type }) => asked('filterType') !== 'books' || type === 'Book',
    (entry) =>
      !(asked('filterAuthorSlug') || asked('filterAuthor')) ||
      authorsOf(entry).some(
        ({ name, slug }) => name === asked('filterAuthor') || (slug && slug === asked('filterAuthorSlug')),
      ),
    ({ name, author }) => `${name}\n${author}`.toLowerCase().includes(term),
  ]
  const valueOf = sortValues[asked('sortCategory')] ?? sortValues.name
  const direction = asked('sortOrder') === 'desc' ? -1 : 1
  const found = Object.values(catalogue)
    .flat()
    .flatMap((entry): Entry[] => (entry.type === 'Collection' ? [entry, ...entry.items] : [entry]))
    .filter((entry) => conditions.every((isMet) => isMet(entry)))
    .sort((one, other) => direction * compare(valueOf?.(one) ?? '', valueOf?.(other) ?? ''))
  if (filters.plainLibraryStructure === 'true') return { books: found }
  return groupBy(found, ({ language }) => language)
}
