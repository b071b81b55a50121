import { onRetryRound } from '@/core/onRetryRound'
import { useAppStore } from '@/core/store'
import { loadCatalogue } from '@/library/page/loadCatalogue'

/**
 * Loads the new books and the information about categories again if they are missing after a failed request. The
 * publications themselves are repeated by `LibraryStore`. The library page does not use this, because the additional row
 * would move the books away while the user looks at them. It loads missing data when it opens again.
 */
export function useCatalogueRetry(): void {
  const store = useAppStore()
  const { getters } = store
  onRetryRound(() => {
    const isComplete =
      getters['LibraryStore/getNewBookIds'].length > 0 && getters['LibraryStore/hasCategoryInfo']
    if (!isComplete) void loadCatalogue(store)
  })
}
