import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'
import type { CategoryButton } from '@/library/filter/CategoryButton'
import type { CategorySelection } from '@/library/filter/CategorySelection'
import { createSearcherWithCategories } from '@/library/filter/createSearcherWithCategories'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'

/** In the library the buttons choose among its rows; a single category has a page of its own. */
export function useLibraryCategories(entries: CategoryButton[]): CategorySelection {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()
  const router = useRouter()
  const isCategoryPage = route.name === RouteNames.CATEGORY

  const selected = computed(() => {
    const chosen = isCategoryPage
      ? [String(route.params.name)]
      : (getters['LibraryStore/getLibrarySearcher']?.categories ?? []).map(encodeStringToPath)
    return chosen.filter((slug) => entries.some((entry) => entry.slug === slug))
  })

  async function choose(slug: string): Promise<void> {
    const others = selected.value.filter((other) => other !== slug)
    const chosen = others.length < selected.value.length ? others : [...others, slug]
    const [first] = chosen
    if (first && chosen.length === 1) {
      await router.push({ name: RouteNames.CATEGORY, params: { name: first } })
      return
    }
    const searcher = createSearcherWithCategories(store, entries, chosen)
    if (isCategoryPage) {
      store.commit('LibraryStore/setLibrarySearcher', searcher)
      const library = router.resolve({ name: RouteNames.MANAGE_PUBLICATION })
      // Other rows lay where it was left.
      if (first) {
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
    selectedSlugs: selected,
    language: computed(() => getters['ContextStore/currentLanguageGetter']),
    toggleCategory: (slug) => void choose(slug),
  }
}
