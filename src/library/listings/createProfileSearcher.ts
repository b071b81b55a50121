import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { AppStore } from '@/core/store'
import type { LibrarySearcher, SearcherValues } from '@/library/catalogue/LibrarySearcher'
import { searcherToBuilder } from '@/library/catalogue/LibrarySearcherBuilder'

/** Selects the books of an author or a genre. */
export type ProfileFilter = Pick<SearcherValues, 'authorSlug' | 'genres'>

const { NEW, RECENT, SUGGESTED_BOOK } = LibraryCategoryKeys

/**
 * Creates the searcher of an author page or a genre page. It keeps the filters that the user selected on the last page
 * of this kind. It leaves out new, recent and suggested books, which are only copies of books in other categories.
 */
export const createProfileSearcher = (
  store: AppStore,
  lastSearcher: LibrarySearcher | null,
  { authorSlug, genres }: ProfileFilter,
): LibrarySearcher =>
  searcherToBuilder(lastSearcher)
    .setState(ManagePublicationsStates.LIBRARY)
    .setLanguage(store.getters['ContextStore/currentLanguageGetter'])
    .setAuthorSlug(authorSlug)
    // On an author page, the genres are one of the filters.
    .setGenres(genres ?? lastSearcher?.genres)
    .setCollectionIncluded(true)
    .setExcludedCategories([NEW, RECENT, SUGGESTED_BOOK])
    .build()
