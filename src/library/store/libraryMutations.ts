import { markRaw } from 'vue'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { AssetSources } from '@/core/constants/files/AssetSources'
import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import type { Catalogues } from '@/library/catalogue/assembleCatalogues'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import type { RemoteBookInfo } from '@/library/loading/LibraryStoreService'
import { BookRecord } from '@/library/records/BookRecord'
import type { PublicationFields, PublicationsData } from '@/library/records/PublicationFields'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import {
  PublicationTableNames,
  type CatalogueName,
  type CataloguedType,
} from '@/library/records/PublicationTableNames'
import type { RelatedStudyGuidesMap } from '@/library/records/RelatedStudyGuides'
import { changeCatalogue, changePublication, setPublicationFields } from '@/library/store/catalogueChanges'
import type { CatalogueLoadTracker } from '@/library/store/CatalogueLoadTracker'
import { catalogueNames, createLibraryState, type LibraryState } from '@/library/store/LibraryState'

interface LoadResult {
  loadNumber: number
  /** The names of all catalogues that were loaded. */
  names: readonly CatalogueName[]
  /** The new catalogues. A catalogue is missing if the sources have returned nothing new for it. */
  catalogues: Partial<Catalogues>
  relatedStudyGuides?: RelatedStudyGuidesMap
  /** True if a source has failed. The result must then not replace a catalogue that contains publications. */
  isIncomplete: boolean
}

const logger = getLogger('LibraryStore')

const { write } = createFieldAccessors<LibraryState>()

type SearcherKey = `${'library' | 'category' | 'genre' | 'collection' | 'author'}Searcher`

const createSearcherMutation =
  (key: SearcherKey) =>
  (state: LibraryState, searcher: LibrarySearcher | null): void => {
    // A searcher is replaced, never changed, so Vue need not observe its fields.
    state[key] = searcher && markRaw(searcher)
  }

function replacePublicationInfo(state: LibraryState, id: string, info: Partial<RemoteBookInfo>): void {
  state.library.publicationInfo = new Map(state.library.publicationInfo).set(id, info)
}

/** Applies the changes that were made to the current catalogue during the load to the new catalogue, too. */
function reapplyChanges(
  newCatalogue: PublicationLibrary,
  current: PublicationLibrary,
  changes: ReturnType<CatalogueLoadTracker['listChangesSince']>,
): void {
  for (const [id, change] of changes) {
    const publication = current.getById(id)
    if (!publication) {
      if (change === 'removed') newCatalogue.removePublication(id)
    } else if (newCatalogue.getById(id)) {
      newCatalogue.replacePublication(id, publication)
    } else if (change === 'added') {
      newCatalogue.addPublication(publication)
    }
  }
}

/**
 * The mutations for loading, updating and searching the catalogue. Those for changes by editors are `editorMutations`.
 * Some payloads have older names: `pubId` is the id of a publication, `storeKey` the name of a catalogue, and
 * `libraryView` a catalogue.
 */
export const libraryMutations = {
  /** Replaces the catalogues with the result of a load, except for those that a later load has already replaced. */
  setCatalogues(state: LibraryState, result: LoadResult): void {
    const { library, loadTracker } = state
    const { loadNumber, names, catalogues, relatedStudyGuides, isIncomplete } = result
    const changes = loadTracker.listChangesSince(loadNumber)
    for (const name of names) {
      const canReplace = isIncomplete ? !library[name].size : !loadTracker.hasLaterResult(name, loadNumber)
      if (!canReplace) continue
      // An incomplete result is not recorded, so that a slower, complete one can still replace it.
      if (!isIncomplete) loadTracker.recordResult(name, loadNumber)
      const catalogue = catalogues[name]
      if (!catalogue) continue
      reapplyChanges(catalogue, library[name], changes)
      library[name] = catalogue
    }
    if (relatedStudyGuides) library.relatedStudyGuides = relatedStudyGuides
  },

  setUnreachable: write('isUnreachable'),

  /** Sorts and indexes the catalogues that are no longer in order after a change. */
  putInOrder(state: LibraryState): void {
    for (const name of catalogueNames) {
      if (state.library[name].needsSorting) changeCatalogue(state, name, (copy) => copy.sortRecords())
    }
  },

  /** Replaces one catalogue, without the checks of `setCatalogues`. */
  setLibraryData(
    state: LibraryState,
    { storeKey, libraryView }: { storeKey: CatalogueName; libraryView: PublicationLibrary },
  ): void {
    state.library[storeKey] = libraryView
  },

  /**
   * Adds books that the server has found to the catalogue. After a new filter (`isFiltered`), they replace its books.
   */
  setFilteredBooks(
    state: LibraryState,
    { libraryData, isFiltered }: { libraryData: PublicationsData; isFiltered?: boolean },
  ): void {
    const found = new PublicationLibrary().addRecords(libraryData, 'Book', AssetSources.REMOTE, {
      skipSort: true,
    })
    if (isFiltered || !state.library.books.size) state.library.books = found
    else changeCatalogue(state, 'books', (copy) => copy.mergeWith(found))
  },

  actualizeBook(
    state: LibraryState,
    { publicationId, meta }: { publicationId: string; meta: PublicationMeta },
  ): void {
    changePublication(state, publicationId, (publication) =>
      publication instanceof BookRecord && meta.type === 'Book'
        ? publication.updateByMeta(meta)
        : publication,
    )
  },

  updatePublication(
    state: LibraryState,
    { pubId, attrs }: { pubId: string; attrs: Partial<PublicationFields> },
  ): void {
    if (setPublicationFields(state, pubId, attrs)) return
    logger.error(`Couldn't find publication in store with #${pubId} for update publication`)
  },

  removePublication(
    state: LibraryState,
    { publicationId, type }: { publicationId: string; type: CataloguedType },
  ): void {
    changeCatalogue(state, PublicationTableNames[type], (copy) => copy.removePublication(publicationId))
    state.loadTracker.recordChange(publicationId, 'removed')
  },

  setPublicationInfo(
    state: LibraryState,
    { publicationId, publicationInfo }: { publicationId: string; publicationInfo: RemoteBookInfo },
  ): void {
    replacePublicationInfo(state, publicationId, publicationInfo)
  },
  /** Not used. Like `setPublicationInfo`, it replaces all information about the book, but only with study guides. */
  setBookInfo(
    state: LibraryState,
    { publicationId, rawBookInfo }: { publicationId: string; rawBookInfo: Partial<RemoteBookInfo> },
  ): void {
    replacePublicationInfo(state, publicationId, { relatedStudyGuides: rawBookInfo.relatedStudyGuides })
  },
  setRelatedStudyGuides(
    state: LibraryState,
    { relatedStudyGuides }: { relatedStudyGuides: RelatedStudyGuidesMap },
  ): void {
    state.library.relatedStudyGuides = relatedStudyGuides
  },
  updateCompilationIsDefault(
    state: LibraryState,
    { publicationId, isDefault }: { publicationId: string; isDefault: boolean },
  ): void {
    setPublicationFields(state, publicationId, { default: isDefault })
  },
  updateCompilationCover(
    state: LibraryState,
    { publicationId, coverFileName }: { publicationId: string; coverFileName: string },
  ): void {
    setPublicationFields(state, publicationId, { coverFileName })
  },

  /** Marks a library view mode as loaded or loading. */
  setInitManagePublicationsStates(state: LibraryState, mode: ManagePublicationsState): void {
    state.managePublicationsInitStates[mode] = true
  },
  destroyManagePublicationsStates(state: LibraryState, modes: readonly ManagePublicationsState[]): void {
    for (const mode of modes) state.managePublicationsInitStates[mode] = false
  },

  /**
   * Resets the state, except for the publications with the ids in `excludeBookIds`. `loadTracker` and `intervalId`
   * stay, because neither a running load nor the regular updates stop.
   */
  setDefaultState(state: LibraryState, { excludeBookIds = [] }: { excludeBookIds?: string[] } = {}): void {
    const { library, loadTracker, intervalId } = state
    Object.assign(state, createLibraryState(), { loadTracker, intervalId })
    for (const name of catalogueNames) {
      const remaining = library[name].copy()
      remaining.resetToDefault(excludeBookIds)
      if (remaining.size) state.library[name] = remaining
    }
  },

  setIntervalId: write('intervalId'),
  setNewBookIds: write('newBookIds'),
  setFilteredCategories(state: LibraryState, { categories }: { categories: string[] }): void {
    state.filteredCategories = categories
  },
  setCategoryInfo(state: LibraryState, { categoryInfo }: Pick<LibraryState, 'categoryInfo'>): void {
    state.categoryInfo = categoryInfo
  },
  setServerSideAuthorList(
    state: LibraryState,
    { authorList }: { authorList: LibraryState['serverSideAuthorList'] },
  ): void {
    state.serverSideAuthorList = authorList
  },
  setClintSideInited: write('clintSideInited'),
  setCompilationCoversList: write('compilationCoversList'),
  setLibrarySearcher: createSearcherMutation('librarySearcher'),
  setCategorySearcher: createSearcherMutation('categorySearcher'),
  setGenreSearcher: createSearcherMutation('genreSearcher'),
  setCollectionSearcher: createSearcherMutation('collectionSearcher'),
  setAuthorSearcher: createSearcherMutation('authorSearcher'),
}
