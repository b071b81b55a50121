import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { AppStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/**
 * How long the page waits for new books and categories. If the server is unreachable, it can take much longer until a
 * request fails, and the other books are often on the device already.
 */
const MAX_WAIT_MS = 3000

/**
 * Loads the publications, the ids of the new books and the information about categories. The last two are always
 * requested again, but the page waits for them only if the store does not contain any, and only for three seconds.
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
