import { computed, ref, shallowRef, type ComputedRef, type ShallowRef } from 'vue'
import { useAppStore } from '@/core/store'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface PublicationSearch {
  searcher: ShallowRef<LibrarySearcher | undefined>
  publications: ComputedRef<PublicationRecord[]>
  applySearcher(newSearcher: LibrarySearcher): void
}

/**
 * Finds the publications of a page. At first, these are the ones that were loaded with the page. As soon as the user
 * changes the filter or the services of the application are ready, the catalogue is searched again.
 */
export function usePublicationSearch(
  pageData: { searcher?: LibrarySearcher; publications?: PublicationRecord[] },
  saveSearcher: (searcher: LibrarySearcher) => void,
): PublicationSearch {
  const { getters } = useAppStore()
  const searcher = shallowRef(pageData.searcher)
  const isFilterChanged = ref(false)

  const publications = computed(() => {
    const isSearchNeeded =
      isFilterChanged.value || getters['ContextStore/isServicesReady'] || !pageData.publications
    if (!isSearchNeeded) return pageData.publications ?? []
    return searcher.value ? getters['LibraryStore/searchPublications'](searcher.value) : []
  })

  return {
    searcher,
    publications,
    applySearcher(newSearcher) {
      searcher.value = newSearcher
      isFilterChanged.value = true
      saveSearcher(newSearcher)
    },
  }
}
