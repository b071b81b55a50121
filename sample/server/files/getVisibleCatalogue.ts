import type { BookEntry, CollectionEntry } from '../../library/publishing/Publication'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import { digest } from '../../library/publishing/createStoredFile'
import type { Services } from '../Services'
import type { Account, SampleState } from '../state/SampleState'
import { isAvailable } from './isAvailable'

type Library = Pick<Services, 'publications' | 'state'>
type Entry = BookEntry | CollectionEntry

const sum = (items: BookEntry[], field: 'readingTime' | 'wordsCount'): number =>
  items.reduce((total, item) => total + item[field], 0)

const seesAll = (user?: Account): boolean => Boolean(user?.adminRole || user?.editorRole)

const withStatus = <T extends Entry>(entry: T, { accessStatuses }: SampleState): T => ({
  ...entry,
  accessStatus: accessStatuses[entry.id] ?? entry.accessStatus,
})

/** A device keeps the items that it knows until the collection has another version. */
const withItems = (collection: CollectionEntry, items: BookEntry[]): CollectionEntry =>
  items.length === collection.items.length
    ? { ...collection, items }
    : {
        ...collection,
        items,
        version: digest(collection.version, ...items.map(({ id }) => id)),
        readingTime: sum(items, 'readingTime'),
        wordsCount: sum(items, 'wordsCount'),
      }

/** The catalogue as this caller may see it: what is not available is for editors alone. */
export function getVisibleCatalogue({ publications, state }: Library, user?: Account): Catalogue {
  const erased = new Set(state.erasedBooks)
  const isShown = (entry: Entry): boolean => !erased.has(entry.id) && (seesAll(user) || isAvailable(entry))
  const show = (source: Entry): Entry[] => {
    const entry = withStatus(source, state)
    if (!isShown(entry)) return []
    if (entry.type === 'Book') return [entry]
    const items = entry.items.map((item) => withStatus(item, state)).filter(isShown)
    return items.length ? [withItems(entry, items)] : []
  }
  const languages = Object.entries(publications.getCatalogue())
  return Object.fromEntries(languages.map(([language, entries]) => [language, entries.flatMap(show)]))
}

/** Changes when this caller would see something else; two people may share a device. */
export const getVisibleCatalogueHash = ({ publications, state }: Library, user?: Account): string =>
  digest(
    publications.getCatalogueHash(),
    JSON.stringify([seesAll(user), state.accessStatuses, state.erasedBooks]),
  )
