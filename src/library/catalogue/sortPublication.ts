import { getLogger } from '@/core/logging/Logger'
import { compareNames } from '@/library/catalogue/compareNames'
import { DifficultyStatus } from '@/library/catalogue/DifficultyStatus'
import { compareValues, sortByKey, type SortOrder } from '@/library/catalogue/sortByKey'
import type { PublicationFields } from '@/library/records/PublicationFields'

/** The strategies of `sortPublication`. */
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

/** The weights of narrated publications that have none. `MIN_AUTHOR_WEIGTH` is not used. */
export const weigthEnum = {
  DEFAULT_WEIGTH: 5,
  DEFAULT_COLLECTION_WEIGHT: 12,
  MIN_AUTHOR_WEIGTH: 10.99,
} as const

type Sortable = Partial<PublicationFields>
type Order = SortOrder<Sortable>

export interface SortOptions {
  /** The order for the strategy "date", which does not look at the dates of the publications. */
  ids?: readonly string[]
  /** The order for the strategy "newOrder". */
  newBookIds?: readonly string[] | null
  /** For the strategy "favoritesDate": the times at which the publications became favourites, by id. */
  favorites?: Readonly<Record<string, number>>
}

type CreateOrder = (options: SortOptions, publications: readonly Sortable[]) => Order

const logger = getLogger('utils/publicationUtils')

/**
 * Returns a function that returns the position of an author in alphabetical order. Most authors have several books, so
 * it is quicker to sort the authors once and then to compare numbers.
 */
function createAuthorPositionLookup(publications: readonly Sortable[]): (publication: Sortable) => number {
  const authors = [...new Set(publications.map(({ author }) => author ?? ''))].sort(compareNames)
  const positions = new Map(authors.map((author, position) => [author, position]))
  return ({ author }) => positions.get(author ?? '') ?? 0
}

/** Returns a function that creates an order by this key, then by author, then by name. */
const byKeyAuthorAndName =
  (getKey: Order['getKey']): CreateOrder =>
  (_options, publications) => ({
    getKey,
    getSecondKey: createAuthorPositionLookup(publications),
    compareTies: (first, second) => compareNames(first.name ?? '', second.name ?? ''),
  })

const compareNamesByCharCode: Order['compareTies'] = (first, second) =>
  compareValues(first.name ?? '', second.name ?? '')

/** Returns the weight. Without narration, it is multiplied by 100, so that narrated publications come first. */
function getWeightKey({ audio, weight, type }: Sortable): number {
  // A missing weight counts as 1, and so does 0, because 100 times 0 would put the publication first.
  if (!audio) return 100 * (weight || 1)
  return weight ?? (type === 'Collection' ? weigthEnum.DEFAULT_COLLECTION_WEIGHT : weigthEnum.DEFAULT_WEIGTH)
}

/** Returns the difficulty, which is higher without narration: narrated publications come first. */
const getDifficultyKey = ({ audio, difficulty }: Sortable): number =>
  DifficultyStatus.getSortWeight(difficulty) + (audio ? 0 : DifficultyStatus.getDefaultVal())

/**
 * Returns a function that returns the position of a publication in the list of ids. For an id that is not in the list,
 * it returns 0, which is also the position of the first one.
 */
function createPositionLookup(ids?: readonly string[] | null): Order['getKey'] {
  const positions = new Map(ids?.map((id, position) => [id, position]))
  return ({ id = '' }) => positions.get(id) ?? 0
}

/**
 * How each strategy sorts. `WEIGTH` and `DIFFICULTY` compare authors and names with `compareNames`. The others compare
 * the character codes of texts, so "Z" comes before "a".
 */
const ordersByStrategy = new Map<string, CreateOrder>([
  [sortPublicationEnum.WEIGTH, byKeyAuthorAndName(getWeightKey)],
  [sortPublicationEnum.DIFFICULTY, byKeyAuthorAndName(getDifficultyKey)],
  [sortPublicationEnum.ALPHABET, () => ({ getKey: ({ name = '' }) => name })],
  [sortPublicationEnum.AUTHOR, () => ({ getKey: ({ author = '' }) => author })],
  [
    sortPublicationEnum.DATE,
    ({ ids }) => ({ getKey: createPositionLookup(ids), compareTies: compareNamesByCharCode }),
  ],
  [sortPublicationEnum.NEW_ORDER, ({ newBookIds }) => ({ getKey: createPositionLookup(newBookIds) })],
  [
    sortPublicationEnum.FAVORITES_DATE,
    ({ favorites = {} }) => {
      const times = new Map(Object.entries(favorites))
      return {
        getKey: ({ id = '' }) => times.get(id) ?? 0,
        compareTies: compareNamesByCharCode,
        descending: true,
      }
    },
  ],
  [
    sortPublicationEnum.LAST_READING_TIME,
    () => ({ getKey: ({ lastReadingTime = 0 }) => lastReadingTime, descending: true }),
  ],
  [
    sortPublicationEnum.PUBLISH_DATE,
    () => ({ getKey: ({ date = 0 }) => new Date(date).getTime() || 0, descending: true }),
  ],
])

/** Sorts the array in place. `strategy` is a value of `sortPublicationEnum`. */
export function sortPublication<Publication extends Sortable>(
  publications: Publication[],
  strategy: string,
  options: SortOptions = {},
): Publication[] {
  const order = ordersByStrategy.get(strategy)?.(options, publications)
  if (order) return sortByKey(publications, order)
  logger.error(`get unsupported publication sort type ${strategy}`)
  return publications
}
