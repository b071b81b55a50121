import { computed, watch, type ComputedRef } from 'vue'
import { useAppStore } from '@/core/readerStore'
import { clearTextHighlight } from '@/reader/following/clearTextHighlight'
import type { SearchNavigationEvent } from '@/reader/search/SearchNavigationEvent'

/** Decides when the search bar is shown above the text. Removes the search highlight when the bar closes. */
export function useSearchBar(handleError: (type: string, data?: unknown) => unknown): {
  isSearchShown: ComputedRef<boolean>
  handleSearchEvent: (event: SearchNavigationEvent) => void
} {
  const store = useAppStore()
  const { getters } = store
  const isSearchShown = computed(
    () =>
      (getters['ContextStore/getIsFromSearchShown'] || getters['ContextStore/getIsBookSearchShown']) &&
      getters['ContextStore/isOnline'] &&
      !getters['PublicationStore/isCompilationOpen'],
  )

  function closeSearchBar(): void {
    void store.dispatch('BookStore/resetSearchNavigation')
    void clearTextHighlight(store)
    store.commit('ContextStore/setIsBookSearchShown', false)
    store.commit('ContextStore/setIsFromSearchShown', false)
  }

  // The bar also closes when the device is offline, or when the user clicks the search button of the toolbar again.
  watch(isSearchShown, (isNowShown) => {
    if (!isNowShown) closeSearchBar()
  })

  return {
    isSearchShown,
    handleSearchEvent(event) {
      if (event.type === 'closeSearchNavBar') closeSearchBar()
      if (event.type === 'textChanged' || event.type === 'noResultsInsideBook') void clearTextHighlight(store)
      if (event.type === 'searchNavigationError') void handleError(event.type, event.data)
    },
  }
}
