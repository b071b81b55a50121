import { digest } from '../../library/publishing/createStoredFile'
import type { BookEntry, CollectionEntry } from '../../library/publishing/Publication'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import type { Services } from '../Services'
import type { Account, SampleState } from '../state/SampleState'
import { isAvailable } from './isAvailable'

type Library = Pick<Services, 'publications' | 'state'>
type Entry = BookEntry | CollectionEntry

const sumField = (items: BookEntry[], field: 'readingTime' | 'wordsCount'): number =>
  items.reduce((total, item) => total + item[field], 0)

const canSeeUnavailableBooks = (user?: Account): boolean => Boolean(user?.adminRole || user?.editorRole)

/** Replaces the access status of a publication if an administrator has changed it. */
const applyAccessStatus = <T extends Entry>(entry: T, { accessStatuses }: SampleState): T => ({
  ...entry,
  accessStatus: accessStatuses[entry.id] ?? entry.accessStatus,
})

/**
 * Replaces the books of a collection with those that the user may see. If some are missing, the version changes, too,
 * because devices only update a collection when its version is different.
 */
const replaceItems = (collection: CollectionEntry, items: BookEntry[]): CollectionEntry =>
  items.length === collection.items.length
    ? { ...collection, items }
    : {
        ...collection,
        items,
        version: digest(collection.version, ...items.map(({ id }) => id)),
        readingTime: sumField(items, 'readingTime'),
        wordsCount: sumField(items, 'wordsCount'),
      }

/** Returns the catalogue without erased publications. Only editors see publications that are not available. */
export function getVisibleCatalogue({ publications, state }: Library, user?: Account): Catalogue {
  const erasedIds = new Set(state.erasedBooks)
  const isVisible = (entry: Entry): boolean =>
    !erasedIds.has(entry.id) && (canSeeUnavailableBooks(user) || isAvailable(entry))
  const toVisibleEntries = (publishedEntry: Entry): Entry[] => {
    const entry = applyAccessStatus(publishedEntry, state)
    if (!isVisible(entry)) return []
    if (entry.type === 'Book') return [entry]
    const items = entry.items.map((item) => applyAccessStatus(item, state)).filter(isVisible)
    return items.length ? [replaceItems(entry, items)] : []
  }
  const languages = Object.entries(publications.getCatalogue())
  return Object.fromEntries(
    languages.map(([language, entries]) => [language, entries.flatMap(toVisibleEntries)]),
  )
}

/**
 * Returns a hash that changes with the user's visible catalogue. It depends on the user's role, because an editor and
 * another user can sign in on the same device.
 */
export const getVisibleCatalogueHash = ({ publications, state }: Library, user?: Account): string =>
  digest(
    publications.getCatalogueHash(),
    JSON.stringify([canSeeUnavailableBooks(user), state.accessStatuses, state.erasedBooks]),
  )
