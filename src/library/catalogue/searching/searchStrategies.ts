import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { VisibilityStatuses } from '@/core/constants/publications/VisibilityStatuses'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import {
  isOriginal,
  createPropertiesFilter,
  createAuthorFilter,
  createCategoryFilter,
  createTermFilter,
  type RecordFilter,
} from '@/library/catalogue/searching/recordFilters'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { StudyClassView } from '@/library/records/study/StudyClassView'

type Records = readonly PublicationRecord[]

/** The fields of the user on which a search in the view mode "my_materials" depends. */
export interface SearchingUser {
  id?: string
  editorRole?: boolean
  adminRole?: boolean
}

/** Searches the records of one catalogue in the way of one library view mode. */
export type SearchStrategy = (
  records: Records,
  searcher: LibrarySearcher,
  user?: SearchingUser,
) => PublicationRecord[]

const combineFilters =
  (...filters: RecordFilter[]): RecordFilter =>
  (record) =>
    filters.every((isMatch) => isMatch(record))

/** Inserts the items of each collection before the collection. */
const insertCollectionItems = (records: Records): PublicationRecord[] =>
  records.flatMap((record) => (record instanceof CollectionRecord ? [...record.items, record] : record))

/** Replaces each collection with its items. */
const unpackCollections = (records: Records): PublicationRecord[] =>
  records.flatMap((record) => (record instanceof CollectionRecord ? record.items : record))

/**
 * Checks the search term and all other filters except the author. Author pages search in the view mode "library", so
 * only `searchLibrary` needs that filter.
 */
const createFilterWithoutAuthor = (searcher: LibrarySearcher): RecordFilter =>
  combineFilters(createPropertiesFilter(searcher), createTermFilter(searcher))

const searchLibrary: SearchStrategy = (records, searcher) =>
  (searcher.isCollectionIncluded ? insertCollectionItems(records) : records).filter(
    combineFilters(createFilterWithoutAuthor(searcher), createAuthorFilter(searcher)),
  )

const searchFavorites: SearchStrategy = (records, searcher) => {
  const ids = new Set(searcher.allowBookList)
  return searchLibrary(records, searcher).filter(({ id }) => ids.has(id))
}

/**
 * Returns a copy of the record in a special category, such as "recent". The filters must check the copies, because the
 * user can select this category. For a collection, the constructor also changes the category of its books.
 */
const copyToCategory = (record: PublicationRecord, category: string): PublicationRecord =>
  record instanceof CollectionRecord
    ? new CollectionRecord({ ...record, category, bookCategory: record.category })
    : record.with({ category, bookCategory: record.category })

/** Finds single books, even if they are in a collection. */
const searchRecentBooks: SearchStrategy = (records, searcher) => {
  const ids = new Set(searcher.allowBookList)
  if (!ids.size) return []
  return unpackCollections(records)
    .filter(({ id }) => ids.has(id))
    .map((record) => copyToCategory(record, LibraryCategoryKeys.RECENT))
    .filter(createFilterWithoutAuthor(searcher))
}

/** Finds the new books and collections, in the order of `allowBookList`. */
const searchNewBooks: SearchStrategy = (records, searcher) => {
  const ids = new Set(searcher.allowBookList)
  if (!ids.size) return []
  const isMatch = createFilterWithoutAuthor(searcher)
  const found = new Map<string, PublicationRecord[]>()
  for (const original of records.filter(({ id }) => ids.has(id))) {
    const record = copyToCategory(original, LibraryCategoryKeys.NEW)
    const items = searcher.isCollectionIncluded && record instanceof CollectionRecord ? record.items : []
    if (isMatch(record)) found.set(record.id, [record, ...items.filter(isMatch)])
  }
  return [...ids].flatMap((id) => found.get(id) ?? [])
}

const searchCollection: SearchStrategy = (records, searcher) => {
  const collection = records.find(({ id }) => id === searcher.collectionId)
  return collection instanceof CollectionRecord
    ? collection.items.filter(createFilterWithoutAuthor(searcher))
    : []
}

/**
 * Finds a collection if it or one of its books matches. It is returned with only the books that match. Without
 * `isCollectionIncluded`, no collections are found.
 */
const searchBookList: SearchStrategy = (records, searcher) => {
  const isMatch = createFilterWithoutAuthor(searcher)
  return records.flatMap((record) => {
    if (!(record instanceof CollectionRecord)) {
      return searcher.isBooksIncluded && record.type === 'Book' && isMatch(record) ? record : []
    }
    if (!searcher.isCollectionIncluded) return []
    const items = record.items.filter(isMatch)
    return items.length || isMatch(record) ? record.with({ items }) : []
  })
}

const isAvailable: RecordFilter = ({ accessStatus }) => accessStatus === VisibilityStatuses.AVAILABLE

/** Finds available narrated books. The books in a collection are only found if the collection is available, too. */
const searchInsideLibrarySet: SearchStrategy = (records, searcher) => {
  const isNarratedBook: RecordFilter = ({ audio, type }) => Boolean(audio) && type === 'Book'
  const isMatch = combineFilters(
    isAvailable,
    isNarratedBook,
    createCategoryFilter(searcher),
    createTermFilter(searcher),
  )
  return unpackCollections(records.filter(isAvailable)).filter(isMatch)
}

const searchInsideSyllabus: SearchStrategy = (records, searcher) =>
  records.filter(
    combineFilters(
      // Study guides have no access status.
      (record) => !record.accessStatus || isAvailable(record),
      createCategoryFilter(searcher),
      createTermFilter(searcher),
    ),
  )

/** Finds all library sets, whatever the search term and the filters are. */
const searchLibrarySets: SearchStrategy = (records) =>
  records.filter((record) => record.type === 'LibrarySet' && isOriginal(record))

const searchStudyClasses: SearchStrategy = (records) => records.map((record) => new StudyClassView(record))

/** Compilations have a title instead of a name. */
const searchCompilations: SearchStrategy = (records, { term }) =>
  records.filter(({ title }) => title?.toLowerCase().includes(term.toLowerCase()))

/** Editors find their own material. Administrators find everything. */
const searchMyMaterials: SearchStrategy = (records, searcher, user) => {
  if (!user?.editorRole) return []
  const { id = '', adminRole } = user
  const isAuthor: RecordFilter = ({ type, userIds, userId }) =>
    type === 'StudyGuide' ? Boolean(userIds?.includes(id)) : type === 'StudyCourse' && userId === id
  return records.filter(
    combineFilters(
      isOriginal,
      createTermFilter(searcher),
      (record) => Boolean(adminRole) || isAuthor(record),
    ),
  )
}

const strategiesByViewMode = new Map<string, SearchStrategy>([
  ['compilations', searchCompilations],
  ['my_materials', searchMyMaterials],
  ['inside_syllabus', searchInsideSyllabus],
  ['inside_library_set', searchInsideLibrarySet],
  ['study', searchStudyClasses],
  ['recent_books', searchRecentBooks],
  ['new_books', searchNewBooks],
  ['favorites', searchFavorites],
  ['Collection', searchCollection],
  ['bookList', searchBookList],
  ['library_set', searchLibrarySets],
])

/** Returns the function that searches the records for a library view mode. */
export const getSearchStrategy = (state: string): SearchStrategy =>
  strategiesByViewMode.get(state) ?? searchLibrary
