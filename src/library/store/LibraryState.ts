import { markRaw, shallowReactive } from 'vue'
import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import type { Catalogues } from '@/library/catalogue/assembleCatalogues'
import type { AuthorListEntry } from '@/library/catalogue/createAuthorList'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import type { CategoryInfo } from '@/library/loading/CategoryInfo'
import type { RemoteBookInfo } from '@/library/loading/LibraryStoreService'
import type { CompilationCover } from '@/library/records/getCompilationCoversList'
import type { RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'
import type { CatalogueName } from '@/library/records/PublicationTableNames'
import { CatalogueLoadTracker } from '@/library/store/CatalogueLoadTracker'

/** The catalogues, with related data. */
export interface Library extends Catalogues {
  relatedStudyGuides: RelatedStudyGuidesMap
  /** Additional information from the server about single publications, by id. */
  publicationInfo: ReadonlyMap<string, Partial<RemoteBookInfo>>
}

export interface LibraryState {
  // The last search on each kind of page
  librarySearcher: LibrarySearcher | null
  categorySearcher: LibrarySearcher | null
  genreSearcher: LibrarySearcher | null
  collectionSearcher: LibrarySearcher | null
  authorSearcher: LibrarySearcher | null
  /** Not used: a mutation sets this flag, but nothing reads it. */
  clintSideInited: boolean
  library: Library
  /** The categories of the books that the server has found in the last search. */
  filteredCategories: string[]
  /** The timer of the next regular update of the catalogue. */
  intervalId: ReturnType<typeof setTimeout> | null
  /** True for the library view modes that have been loaded or are loading. */
  managePublicationsInitStates: Partial<Record<ManagePublicationsState, boolean>>
  compilationCoversList: CompilationCover[]
  /** The ids of new books, in the server's order. */
  newBookIds: string[]
  categoryInfo: CategoryInfo[]
  serverSideAuthorList: AuthorListEntry[]
  /** True if the last request for the books has failed. */
  isUnreachable: boolean
  loadTracker: CatalogueLoadTracker
}

/**
 * Vue notices when a catalogue is replaced, but not when it changes. Observing thousands of records would take longer
 * than rendering them.
 */
const createLibrary = (): Library =>
  shallowReactive({
    books: new PublicationLibrary(),
    suggestedBooks: new PublicationLibrary(),
    compilations: new PublicationLibrary(),
    studyCourses: new PublicationLibrary(),
    studyGuides: new PublicationLibrary(),
    syllabuses: new PublicationLibrary(),
    libraryset: new PublicationLibrary(),
    relatedStudyGuides: {},
    publicationInfo: new Map(),
  })

export const createLibraryState = (): LibraryState => ({
  librarySearcher: null,
  categorySearcher: null,
  genreSearcher: null,
  collectionSearcher: null,
  authorSearcher: null,
  clintSideInited: false,
  library: createLibrary(),
  filteredCategories: [],
  intervalId: null,
  managePublicationsInitStates: {},
  compilationCoversList: [],
  newBookIds: [],
  categoryInfo: [],
  serverSideAuthorList: [],
  isUnreachable: false,
  loadTracker: markRaw(new CatalogueLoadTracker()),
})

/**
 * The names of the catalogues, in the order in which they are searched for a publication. The order matters, because a
 * suggested book is also in `books`.
 */
export const catalogueNames = [
  'books',
  'suggestedBooks',
  'compilations',
  'studyCourses',
  'studyGuides',
  'syllabuses',
  'libraryset',
] as const satisfies CatalogueName[]
