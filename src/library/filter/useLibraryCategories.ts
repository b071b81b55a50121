import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { CategoryButton } from '@/library/filter/CategoryButton'
import type { CategorySelection } from '@/library/filter/CategorySelection'
import { createSearcherWithCategories } from '@/library/filter/createSearcherWithCategories'
import { toggleItem } from '@/library/filter/toggleItem'

/**
 * The category buttons of the library and of category pages. If one category is selected, its own page opens. If
 * several are selected, the library shows a row for each.
 */
export function useLibraryCategories(buttons: CategoryButton[]): CategorySelection {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()
  const router = useRouter()
  const isCategoryPage = route.name === RouteNames.CATEGORY

  const selectedSlugs = computed(() => {
    const slugs = isCategoryPage
      ? [String(route.params.name)]
      : (getters['LibraryStore/getLibrarySearcher']?.categories ?? []).map(encodeStringToPath)
    return slugs.filter((slug) => buttons.some((button) => button.slug === slug))
  })

  async function toggleCategory(slug: string): Promise<void> {
    const newSlugs = toggleItem(selectedSlugs.value, slug)
    if (newSlugs.length === 1) {
      await router.push({ name: RouteNames.CATEGORY, params: { name: newSlugs[0] } })
      return
    }
    const searcher = createSearcherWithCategories(store, buttons, newSlugs)
    if (isCategoryPage) {
      // The library page searches with this searcher when it opens.
      store.commit('LibraryStore/setLibrarySearcher', searcher)
      const library = router.resolve({ name: RouteNames.MANAGE_PUBLICATION })
      // With several categories, the library shows other rows than before, so it opens at the top. Without any, it
      // shows all rows again, and returns to the saved position.
      if (newSlugs.length > 0) {
        const key = library.fullPath
        store.commit('OpenManagePublicationsStore/setRecentScrollPosition', { key, position: 0 })
      }
      await router.push(library)
    } else {
      window.scrollTo({ top: 0 })
      await store.dispatch('LibraryStore/applyLibraryFilter', searcher)
    }
  }

  return {
    selectedSlugs,
    language: computed(() => getters['ContextStore/currentLanguageGetter']),
    toggleCategory: (slug) => void toggleCategory(slug),
  }
}
