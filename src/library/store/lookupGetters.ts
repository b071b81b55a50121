import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationStatuses } from '@/core/constants/publications/PublicationStatuses'
import type { ReadStore } from '@/core/store'
import { createAuthorList, type AuthorListEntry } from '@/library/catalogue/createAuthorList'
import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import { UrlPathUtils } from '@/library/catalogue/UrlPathUtils'
import type { CategoryInfo } from '@/library/loading/CategoryInfo'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import { createLibraryItemView, type LibraryItemView } from '@/library/details/createLibraryItemView'
import type { PublicationFields } from '@/library/records/PublicationFields'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { catalogueNames, type Library, type LibraryState } from '@/library/store/LibraryState'

type FindPublication = (identifier: string) => PublicationRecord | null

interface PageRoute {
  name: string
  params: Record<string, string>
}

/** Suggested books are hidden once the user has read them for this many hours since the last assessment. */
const SUGGESTION_SET_HOURS = 20

const { read } = createFieldAccessors<LibraryState>()

const createPublicationFinder =
  (find: 'getById' | 'getBySlug') =>
  ({ library }: LibraryState): FindPublication =>
  (identifier) => {
    for (const name of catalogueNames) {
      const publication = library[name][find](identifier)
      if (publication) return publication
    }
    return null
  }

const getCategoryInfo =
  ({ categoryInfo }: LibraryState) =>
  (name = ''): CategoryInfo | undefined =>
    // `name` can be a part of the category's name. An empty `name` would be a part of every name, so it is replaced by
    // "empty", which no category contains.
    categoryInfo.find(({ category }) => category.includes(name.trim() || 'empty'))

/** The getters that find publications or return other data of the store. */
export const lookupGetters = {
  getLibraryState: (state: LibraryState): Library => state.library,

  /**
   * Counts the publications by type. "Book" and "Collection" both contain the number of books and collections together,
   * so `totalPublications` contains it twice. Not used at present.
   */
  getLibrarySummary({ library }: LibraryState): Record<string, number> {
    // The type "StudyCourse" means a syllabus, but the catalogue `studyCourses` contains the study classes.
    const summary = {
      Book: library.books.size,
      SuggestedBook: library.suggestedBooks.size,
      Collection: library.books.size,
      StudyGuide: library.studyGuides.size,
      StudyCourse: library.syllabuses.size,
      LibrarySet: library.libraryset.size,
      StudyClass: library.studyCourses.size,
      Compilation: library.compilations.size,
    }
    const totalPublications = Object.values(summary).reduce((sum, size) => sum + size, 0)
    return { totalPublications, ...summary }
  },

  getPublicationById: createPublicationFinder('getById'),
  getPublicationBySlug: createPublicationFinder('getBySlug'),
  getPublicationBySlugWithFallbackById:
    (_state: LibraryState, store: ReadStore): FindPublication =>
    (identifier) =>
      store.getters['LibraryStore/getPublicationBySlug'](identifier) ??
      store.getters['LibraryStore/getPublicationById'](identifier),
  getPublicationIdBySlug:
    (_state: LibraryState, store: ReadStore) =>
    (slug: string): string | undefined =>
      store.getters['LibraryStore/getPublicationBySlug'](slug)?.id,
  getPublicationSlugById:
    (_state: LibraryState, store: ReadStore) =>
    (id: string): string | undefined =>
      store.getters['LibraryStore/getPublicationById'](id)?.slug,

  /** Finds an author by the real slug or by one that is made from the name, as in links from quotations. */
  findAuthor:
    ({ library }: LibraryState) =>
    (slug: string): AuthorListEntry | undefined => {
      const books = [...library.books].flatMap((book) =>
        book instanceof CollectionRecord ? [book, ...book.items] : book,
      )
      const found = createAuthorList(books).filter(
        ({ author, authorSlug }) => authorSlug === slug || getAuthorSlug({ name: author }) === slug,
      )
      // An author is listed twice if only some books contain the slug.
      return found.find(({ authorSlug }) => authorSlug) ?? found[0]
    },

  getCollectionItemViews:
    ({ library }: LibraryState) =>
    ({ collectionId }: { collectionId: string }): LibraryItemView[] => {
      const collection = library.books.getById(collectionId)
      return collection instanceof CollectionRecord ? collection.items.map(createLibraryItemView) : []
    },

  /** Returns the list of the catalogue itself. Sorting it would make the catalogue find the wrong books. */
  getSuggestedBooks: ({ library }: LibraryState, store: ReadStore): readonly PublicationRecord[] =>
    library.suggestedBooks.publicationsList[store.getters['ContextStore/currentLanguageGetter']] ?? [],
  isSuggestedBlockVisible: (_state: LibraryState, store: ReadStore): boolean =>
    !store.getters['UserStore/isGuestUser'] &&
    store.getters['ContextStore/isSuggestionsEnabled'] &&
    (store.getters['ProgressStore/getHoursPassedInSuggestionSet'] ?? 0) < SUGGESTION_SET_HOURS &&
    store.getters['LibraryStore/getSuggestedBooks'].length > 0,

  getNewBookIds: read('newBookIds'),
  getInitializedStates: ({ managePublicationsInitStates: states }: LibraryState): ManagePublicationsState[] =>
    (Object.keys(states) as ManagePublicationsState[]).filter((mode) => states[mode]),
  isUnreachable: read('isUnreachable'),
  isManagePublicationsStateInit:
    ({ managePublicationsInitStates }: LibraryState) =>
    (mode: ManagePublicationsState): boolean =>
      managePublicationsInitStates[mode] ?? false,

  /** Returns all library sets, including the copies in which editors work. */
  getAllLibrarySet: ({ library }: LibraryState): PublicationRecord[] | undefined =>
    library.libraryset.publicationsList.common,
  /** Returns the published library set. Undefined if there is none. */
  getLibrarySet: (_state: LibraryState, store: ReadStore): PublicationRecord | undefined =>
    store.getters['LibraryStore/getAllLibrarySet']?.find(
      ({ type, isOriginal, publicationStatus }) =>
        type === 'LibrarySet' && isOriginal && publicationStatus === PublicationStatuses.PUBLISHED,
    ),

  getCategoryInfo,
  hasCategoryInfo: ({ categoryInfo }: LibraryState): boolean => categoryInfo.length > 0,
  geCategoryImageName:
    (state: LibraryState) =>
    (name: string): string =>
      getCategoryInfo(state)(name)?.image ?? '',
  getServerSideCategoryAuthorList: read('serverSideAuthorList'),
  filteredCategories: read('filteredCategories'),

  /** With `useBookCategory`, a copy in a special category such as "recent" links to the book's own category. */
  toCategoryLink:
    () =>
    (publication: PublicationFields, useBookCategory = false): PageRoute => ({
      name: RouteNames.CATEGORY,
      params: { name: UrlPathUtils.getCategoryName(publication, useBookCategory) },
    }),
  toGenreLink:
    () =>
    (publication: PublicationFields, genre: string): PageRoute => {
      const name = UrlPathUtils.getGenreName(publication, genre)
      return { name: RouteNames.GENRE_PAGE, params: { name, genreSlug: name } }
    },

  getLibrarySearcher: read('librarySearcher'),
  getCategorySearcher: read('categorySearcher'),
  getGenreSearcher: read('genreSearcher'),
  getCollectionSearcher: read('collectionSearcher'),
  getAuthorSearcher: read('authorSearcher'),
  getCompilationCoversList: read('compilationCoversList'),
}
