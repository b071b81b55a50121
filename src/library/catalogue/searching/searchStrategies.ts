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

/** What the search of one's own materials asks about the user. */
export interface SearchingUser {
  id?: string
  editorRole?: boolean
  adminRole?: boolean
}

export type SearchStrategy = (
  records: Records,
  searcher: LibrarySearcher,
  user?: SearchingUser,
) => PublicationRecord[]

const allOf =
  (...tests: RecordFilter[]): RecordFilter =>
  (record) =>
    tests.every((test) => test(record))

/** The items of a collection come right before it. */
const withItems = (records: Records): PublicationRecord[] =>
  records.flatMap((record) => (record instanceof CollectionRecord ? [...record.items, record] : record))

const unpack = (records: Records): PublicationRecord[] =>
  records.flatMap((record) => (record instanceof CollectionRecord ? record.items : record))

const isAdmittedMatch = (searcher: LibrarySearcher): RecordFilter =>
  allOf(createPropertiesFilter(searcher), createTermFilter(searcher))

const searchLibrary: SearchStrategy = (records, searcher) =>
  (searcher.isCollectionIncluded ? withItems(records) : records).filter(
    allOf(isAdmittedMatch(searcher), createAuthorFilter(searcher)),
  )

const searchFavorites: SearchStrategy = (records, searcher) => {
  const ids = new Set(searcher.allowBookList)
  return searchLibrary(records, searcher).filter(({ id }) => ids.has(id))
}

/** Copies for a row of the library: the catalogue's own records keep their category. */
const relabel = (record: PublicationRecord, category: string): PublicationRecord =>
  record instanceof CollectionRecord
    ? new CollectionRecord({ ...record, category, bookCategory: record.category })
    : record.with({ category, bookCategory: record.category })

const searchRecentBooks: SearchStrategy = (records, searcher) => {
  const ids = new Set(searcher.allowBookList)
  if (!ids.size) return []
  return unpack(records)
    .filter(({ id }) => ids.has(id))
    .map((record) => relabel(record, LibraryCategoryKeys.RECENT))
    .filter(isAdmittedMatch(searcher))
}

const searchNewBooks: SearchStrategy = (records, searcher) => {
  const ids = new Set(searcher.allowBookList)
  if (!ids.size) return []
  const matches = isAdmittedMatch(searcher)
  const found = new Map<string, PublicationRecord[]>()
  for (const listed of records.filter(({ id }) => ids.has(id))) {
    const record = relabel(listed, LibraryCategoryKeys.NEW)
    const items = searcher.isCollectionIncluded && record instanceof CollectionRecord ? record.items : []
    if (matches(record)) found.set(record.id, [record, ...items.filter(matches)])
  }
  return [...ids].flatMap((id) => found.get(id) ?? [])
}

const searchCollection: SearchStrategy = (records, searcher) => {
  const collection = records.find(({ id }) => id === searcher.collectionId)
  return collection instanceof CollectionRecord ? collection.items.filter(isAdmittedMatch(searcher)) : []
}

const searchBookList: SearchStrategy = (records, searcher) => {
  const matches = isAdmittedMatch(searcher)
  return records.flatMap((record) => {
    if (!(record instanceof CollectionRecord)) {
      return searcher.isBooksIncluded && record.type === 'Book' && matches(record) ? record : []
    }
    if (!searcher.isCollectionIncluded) return []
    const items = record.items.filter(matches)
    return items.length || matches(record) ? record.with({ items }) : []
  })
}

const isAvailable: RecordFilter = ({ accessStatus }) => accessStatus === VisibilityStatuses.AVAILABLE

const searchInsideLibrarySet: SearchStrategy = (records, searcher) => {
  const isNarratedBook: RecordFilter = ({ audio, type }) => Boolean(audio) && type === 'Book'
  const matches = allOf(
    isAvailable,
    isNarratedBook,
    createCategoryFilter(searcher),
    createTermFilter(searcher),
  )
  return unpack(records.filter(isAvailable)).filter(matches)
}

const searchInsideSyllabus: SearchStrategy = (records, searcher) =>
  records.filter(
    allOf(
      (record) => !record.accessStatus || isAvailable(record),
      createCategoryFilter(searcher),
      createTermFilter(searcher),
    ),
  )

const searchLibrarySets: SearchStrategy = (records) =>
  records.filter((record) => record.type === 'LibrarySet' && isOriginal(record))

const searchStudyCourses: SearchStrategy = (records) => records.map((record) => new StudyClassView(record))

const searchCompilations: SearchStrategy = (records, { term }) =>
  records.filter(({ title }) => title?.toLowerCase().includes(term.toLowerCase()))

/** Editors find what they wrote, administrators what anybody wrote. */
const searchMyMaterials: SearchStrategy = (records, searcher, user) => {
  if (!user?.editorRole) return []
  const { id = '', adminRole } = user
  const isAuthor: RecordFilter = ({ type, userIds, userId }) =>
    type === 'StudyGuide' ? Boolean(userIds?.includes(id)) : type === 'StudyCourse' && userId === id
  return records.filter(
    allOf(isOriginal, createTermFilter(searcher), (record) => Boolean(adminRole) || isAuthor(record)),
  )
}

const strategies = new Map<string, SearchStrategy>([
  ['compilations', searchCompilations],
  ['my_materials', searchMyMaterials],
  ['inside_syllabus', searchInsideSyllabus],
  ['inside_library_set', searchInsideLibrarySet],
  ['study', searchStudyCourses],
  ['recent_books', searchRecentBooks],
  ['new_books', searchNewBooks],
  ['favorites', searchFavorites],
  ['Collection', searchCollection],
  ['bookList', searchBookList],
  ['library_set', searchLibrarySets],
])

/** How the records of a library view mode are searched. */
export const getSearchStrategy = (state: string): SearchStrategy => strategies.get(state) ?? searchLibrary
