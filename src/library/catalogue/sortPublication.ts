import { getLogger } from '@/core/logging/Logger'
import { compareNames } from '@/library/catalogue/compareNames'
import { DifficultyStatus } from '@/library/catalogue/DifficultyStatus'
import { compareValues, sortByKey, type SortOrder } from '@/library/catalogue/sortByKey'
import type { PublicationFields } from '@/library/records/PublicationFields'

export const sortPublicationEnum = {
  WEIGTH: 'weight',
  DIFFICULTY: 'difficulty',
  AUTHOR: 'author',
  ALPHABET: 'alphabet',
  FAVORITES_DATE: 'favoritesDate',
  DATE: 'date',
  NEW_ORDER: 'newOrder',
  LAST_READING_TIME: 'lastReadingTime',
  PUBLISH_DATE: 'publishDate',
} as const

export const weigthEnum = {
  DEFAULT_WEIGTH: 5,
  DEFAULT_COLLECTION_WEIGHT: 12,
  MIN_AUTHOR_WEIGTH: 10.99,
} as const

type Sortable = Partial<PublicationFields>
type Order = SortOrder<Sortable>

export interface SortOptions {
  /** Gives the order of "date". */
  ids?: readonly string[]
  /** Gives the order of "newOrder". */
  newBookIds?: readonly string[] | null
  /** From the id to the time of adding, for "favoritesDate". */
  favorites?: Readonly<Record<string, number>>
}

type CreateOrder = (options: SortOptions, publications: readonly Sortable[]) => Order

const logger = getLogger('utils/publicationUtils')

/** Authors write several books each: their places are compared more quickly than their names. */
function placeAuthors(publications: readonly Sortable[]): (publication: Sortable) => number {
  const authors = [...new Set(publications.map(({ author }) => author ?? ''))].sort(compareNames)
  const places = new Map(authors.map((author, place) => [author, place]))
  return ({ author }) => places.get(author ?? '') ?? 0
}

const thenByAuthorAndName =
  (keyOf: Order['keyOf']): CreateOrder =>
  (_options, publications) => ({
    keyOf,
    secondKeyOf: placeAuthors(publications),
    compareTies: (first, second) => compareNames(first.name ?? '', second.name ?? ''),
  })

const byName: Order['compareTies'] = (first, second) => compareValues(first.name ?? '', second.name ?? '')

function getWeight({ audio, weight, type }: Sortable): number {
  if (!audio) return 100 * (weight || 1)
  return weight ?? (type === 'Collection' ? weigthEnum.DEFAULT_COLLECTION_WEIGHT : weigthEnum.DEFAULT_WEIGTH)
}

/** Narrated publications come first. */
const getDifficulty = ({ audio, difficulty }: Sortable): number =>
  DifficultyStatus.getSortWeight(difficulty) + (audio ? 0 : DifficultyStatus.getDefaultVal())

/** An id that is not in the list stands where the first one does. */
function placeIn(ids?: readonly string[] | null): Order['keyOf'] {
  const places = new Map(ids?.map((id, place) => [id, place]))
  return ({ id = '' }) => places.get(id) ?? 0
}

const orders = new Map<string, CreateOrder>([
  ['weight', thenByAuthorAndName(getWeight)],
  ['difficulty', thenByAuthorAndName(getDifficulty)],
  ['alphabet', () => ({ keyOf: ({ name = '' }) => name })],
  ['author', () => ({ keyOf: ({ author = '' }) => author })],
  ['date', ({ ids }) => ({ keyOf: placeIn(ids), compareTies: byName })],
  ['newOrder', ({ newBookIds }) => ({ keyOf: placeIn(newBookIds) })],
  [
    'favoritesDate',
    ({ favorites = {} }) => {
      const times = new Map(Object.entries(favorites))
      return { keyOf: ({ id = '' }) => times.get(id) ?? 0, compareTies: byName, descending: true }
    },
  ],
  ['lastReadingTime', () => ({ keyOf: ({ lastReadingTime = 0 }) => lastReadingTime, descending: true })],
  ['publishDate', () => ({ keyOf: ({ date = 0 }) => new Date(date).getTime() || 0, descending: true })],
])

/** Sorts in place as a screen or the reader's choice asks. */
export function sortPublication<Publication extends Sortable>(
  publications: Publication[],
  strategy: string,
  options: SortOptions = {},
): Publication[] {
  const order = orders.get(strategy)?.(options, publications)
  if (order) return sortByKey(publications, order)
  logger.error(`get unsupported publication sort type ${strategy}`)
  return publications
}
