import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** The books are often on the device, and a request to an unreachable server can take much longer to fail. */
const MAX_WAIT_MS = 3000

/**
 * Loads the publications, the list of new books and the information about categories. New books and categories are always
 * requested, but the page only waits for them, for up to three seconds, if the store does not contain any.
 */
export async function loadCatalogue({ getters, dispatch }: AppStore): Promise<void> {
  const hasNewBooks = getters['LibraryStore/getNewBookIds'].length > 0
  const hasCategoryInfo = getters['LibraryStore/hasCategoryInfo']
  const newBooksRequest = dispatch('LibraryStore/getNewBookIds')
  const categoryInfoRequest = dispatch('LibraryStore/loadPublicationCategoryInfo')
  const missingData: Promise<unknown>[] = []
  if (!hasNewBooks) missingData.push(newBooksRequest)
  if (!hasCategoryInfo) missingData.push(categoryInfoRequest)
  await Promise.all([
    dispatch('LibraryStore/initState', { managePublicationsState: ManagePublicationsStates.LIBRARY }),
    Promise.race([Promise.all(missingData), PromiseUtils.wait(MAX_WAIT_MS)]),
  ])
}
