import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { AppStore } from '@/core/store'

/** Waits for what the store lacks; what is there already is renewed behind the page. */
export async function loadCatalogue({ getters, dispatch }: AppStore): Promise<void> {
  const hasNewBooks = getters['LibraryStore/getNewBookIds'].length > 0
  const hasCategoryInfo = getters['LibraryStore/hasCategoryInfo']
  const newBooks = dispatch('LibraryStore/getNewBookIds')
  const categoryInfo = dispatch('LibraryStore/loadPublicationCategoryInfo')
  await Promise.all([
    dispatch('LibraryStore/initState', { managePublicationsState: ManagePublicationsStates.LIBRARY }),
    hasNewBooks || newBooks,
    hasCategoryInfo || categoryInfo,
  ])
}
