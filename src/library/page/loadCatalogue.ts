import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. The books are often on the device, and a server that is away takes long to be missed. */
const PATIENCE = 3000

/** Waits for what the store lacks; what is there already is renewed behind the page. */
export async function loadCatalogue({ getters, dispatch }: AppStore): Promise<void> {
  const hasNewBooks = getters['LibraryStore/getNewBookIds'].length > 0
  const hasCategoryInfo = getters['LibraryStore/hasCategoryInfo']
  const newBooks = dispatch('LibraryStore/getNewBookIds')
  const categoryInfo = dispatch('LibraryStore/loadPublicationCategoryInfo')
  const missing = Promise.all([hasNewBooks || newBooks, hasCategoryInfo || categoryInfo])
  await Promise.all([
    dispatch('LibraryStore/initState', { managePublicationsState: ManagePublicationsStates.LIBRARY }),
    Promise.race([missing, PromiseUtils.wait(PATIENCE)]),
  ])
}
