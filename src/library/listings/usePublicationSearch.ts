import { computed, ref, shallowRef, type ComputedRef, type ShallowRef } from 'vue'
import { useAppStore } from '@/core/store'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface PublicationSearch {
  searcher: ShallowRef<LibrarySearcher | undefined>
  publications: ComputedRef<PublicationRecord[]>
  /** Lists what another searcher finds. */
  applySearcher(changed: LibrarySearcher): void
}

/**
 * What was found before the page appeared, and what the catalogue holds now as soon as somebody
 * changes the filter or the application has everything.
 */
export function usePublicationSearch(
  loaded: { searcher?: LibrarySearcher; publications?: PublicationRecord[] },
  remember: (searcher: LibrarySearcher) => void,
): PublicationSearch {
  const { getters } = useAppStore()
  const searcher = shallowRef(loaded.searcher)
  const isFiltered = ref(false)

  const publications = computed(() => {
    const isLive = isFiltered.value || getters['ContextStore/isServicesReady'] || !loaded.publications
    if (!isLive) return loaded.publications ?? []
    return searcher.value ? getters['LibraryStore/searchPublications'](searcher.value) : []
  })

  return {
    searcher,
    publications,
    applySearcher(changed) {
      searcher.value = changed
      isFiltered.value = true
      remember(changed)
    },
  }
}
