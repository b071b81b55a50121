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
import { catalogueNames, createLibraryState, type LibraryState } from '@/library/store/LibraryState'

interface AssembledLoad {
  load: number
  /** All that the load was asked for; those without anything new are not among the catalogues. */
  names: readonly CatalogueName[]
  catalogues: Partial<Catalogues>
  relatedStudyGuides?: RelatedStudyGuidesMap
  /** A source has failed: nothing that readers have in front of them may vanish. */
  isMissing: boolean
}

const logger = getLogger('LibraryStore')

const { write } = createFieldAccessors<LibraryState>()

type SearcherKey = `${'library' | 'category' | 'genre' | 'collection' | 'author'}Searcher`

const writeSearcher =
  (key: SearcherKey) =>
  (state: LibraryState, searcher: LibrarySearcher | null): void => {
    state[key] = searcher && markRaw(searcher)
  }

function setInfo(state: LibraryState, id: string, info: Partial<RemoteBookInfo>): void {
  state.library.publicationInfo = new Map(state.library.publicationInfo).set(id, info)
}

export const libraryMutations = {
  /** Puts in place what a load has built; a load that has started later keeps its catalogues. */
  setCatalogues(state: LibraryState, loaded: AssembledLoad): void {
    const { library, loadTracker: loads } = state
    const changes = loads.listChangesSince(loaded.load)
    // What an incomplete load brings only bridges the time until a whole one has come.
    const canPlace = (name: CatalogueName): boolean =>
      loaded.isMissing ? !library[name].size : loads.claimCatalogue(name, loaded.load)
    for (const name of loaded.names.filter(canPlace)) {
      const catalogue = loaded.catalogues[name]
      const current = library[name]
      if (!catalogue) continue
      for (const [id, kind] of changes) {
        const publication = current.getById(id)
        if (!publication) {
          if (kind === 'removed') catalogue.removePublication(id)
        } else if (catalogue.getById(id)) catalogue.replacePublication(id, publication)
        else if (kind === 'added') catalogue.addPublication(publication)
      }
      library[name] = catalogue
    }
    if (loaded.relatedStudyGuides) library.relatedStudyGuides = loaded.relatedStudyGuides
  },

  setUnreachable: write('isUnreachable'),

  /** For catalogues that were changed record by record, or came as plain data. */
  putInOrder(state: LibraryState): void {
    for (const name of catalogueNames) {
      if (state.library[name].needsSorting()) changeCatalogue(state, name, (copy) => copy.sortRecords())
    }
  },

  setLibraryData(
    state: LibraryState,
    { storeKey, libraryView }: { storeKey: CatalogueName; libraryView: PublicationLibrary },
  ): void {
    state.library[storeKey] = libraryView
  },

  /** Books that the server has found; they join those of an earlier search unless a filter has changed. */
  setFilteredBooks(
    state: LibraryState,
    { libraryData, isFiltered }: { libraryData: PublicationsData; isFiltered?: boolean },
  ): void {
    const found = new PublicationLibrary().addRecords(libraryData, 'Book', AssetSources.REMOTE, true)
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
    setInfo(state, publicationId, publicationInfo)
  },
  setBookInfo(
    state: LibraryState,
    { publicationId, rawBookInfo }: { publicationId: string; rawBookInfo: Partial<RemoteBookInfo> },
  ): void {
    setInfo(state, publicationId, { relatedStudyGuides: rawBookInfo.relatedStudyGuides })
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

  setInitManagePublicationsStates(state: LibraryState, mode: ManagePublicationsState): void {
    state.managePublicationsInitStates[mode] = true
  },
  destroyManagePublicationsStates(state: LibraryState, modes: readonly ManagePublicationsState[]): void {
    for (const mode of modes) state.managePublicationsInitStates[mode] = false
  },

  /** Everything as at the start, but for the records that are named. */
  setDefaultState(state: LibraryState, { excludeBookIds = [] }: { excludeBookIds?: string[] } = {}): void {
    const { library, loadTracker: loads, intervalId } = state
    Object.assign(state, createLibraryState(), { loads, intervalId })
    for (const name of catalogueNames) {
      const kept = library[name].copy()
      kept.resetToDefault(excludeBookIds)
      if (kept.size) state.library[name] = kept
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
  setLibrarySearcher: writeSearcher('librarySearcher'),
  setCategorySearcher: writeSearcher('categorySearcher'),
  setGenreSearcher: writeSearcher('genreSearcher'),
  setCollectionSearcher: writeSearcher('collectionSearcher'),
  setAuthorSearcher: writeSearcher('authorSearcher'),
}
