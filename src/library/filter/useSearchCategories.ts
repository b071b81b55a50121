import { debounce } from 'es-toolkit'
import { computed, nextTick, onBeforeUnmount, ref, watch } from 'vue'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { CategoryButton } from '@/library/filter/CategoryButton'
import type { CategorySelection } from '@/library/filter/CategorySelection'
import { createSearcherWithCategories } from '@/library/filter/createSearcherWithCategories'
import { toggleItem } from '@/library/filter/toggleItem'

const SEARCH_DELAY_MS = 500
/** The category buttons only exist for English. */
const lang = 'en'

/** The category buttons of the search page. They determine in which categories the full-text search finds passages. */
export function useSearchCategories(buttons: CategoryButton[]): CategorySelection {
  const store = useAppStore()
  const { getters } = store
  const previousPage = getters['ContextStore/getPreviousRoute']?.name
  const searcher =
    previousPage === RouteNames.CATEGORY
      ? getters['LibraryStore/getCategorySearcher']
      : getters['LibraryStore/getLibrarySearcher']
  /** The categories that were selected on the previous page. Some of them may have no button. */
  const previousSlugs = (searcher?.categories ?? []).map(encodeStringToPath)
  const initialSlugs = previousSlugs.filter((slug) => buttons.some((button) => button.slug === slug))

  const selectedSlugs = ref([...initialSlugs])
  const partlySelectedSlugs = ref<string[]>([])
  const isReady = computed(() => getters['SwFilterStore/getFilterReady'](lang))

  /** Selects the same categories in the library, where the user may return. */
  const selectCategoriesInLibrary = (): void =>
    store.commit(
      'LibraryStore/setLibrarySearcher',
      createSearcherWithCategories(store, buttons, selectedSlugs.value),
    )

  const searchSelectedCategories = (): Promise<void> =>
    store.dispatch('SwFilterStore/performToggleCheckedAndSearch', { lang, categories: selectedSlugs.value })
  const searchLater = debounce(searchSelectedCategories, SEARCH_DELAY_MS)

  function updatePartlySelectedSlugs(): void {
    partlySelectedSlugs.value = getters['SwFilterStore/getCategories'](lang)
      .filter(({ hasChecked }) => hasChecked)
      .map(({ name }) => name)
  }

  /** Selects the categories that are checked in the filter of the search results. */
  function selectCheckedCategories(): void {
    const categories = getters['SwFilterStore/getCategories'](lang)
    if (!categories.length) return
    selectedSlugs.value = categories
      .filter(({ name, checked }) => checked && buttons.some(({ slug }) => slug === name))
      .map(({ name }) => name)
    updatePartlySelectedSlugs()
    selectCategoriesInLibrary()
  }

  watch(
    isReady,
    async (isNowReady) => {
      if (!isNowReady) return
      const hasChecked = getters['SwFilterStore/filterByLang'][lang]?.hasChecked
      // If the user returns from a book, the search results still have their checked categories.
      if (previousPage === RouteNames.PRESENT_PUBLICATION && hasChecked) {
        selectCheckedCategories()
        return
      }
      if (previousSlugs.length) await searchSelectedCategories()
      updatePartlySelectedSlugs()
    },
    { immediate: true },
  )

  const unsubscribe = store.subscribeAction({
    async after({ type }) {
      if (type !== 'SwFilterStore/toggleChecked' && type !== 'SwFilterStore/resetUserFilter') return
      searchLater.cancel()
      await nextTick()
      selectCheckedCategories()
    },
  })
  onBeforeUnmount(() => {
    unsubscribe()
    searchLater.flush()
  })

  const language = computed(() => getters['SwContextStore/getLang'])
  watch(language, (newLanguage) => {
    if (newLanguage === lang) selectedSlugs.value = [...initialSlugs]
  })

  return {
    selectedSlugs,
    partlySelectedSlugs,
    isReady,
    language,
    toggleCategory(slug) {
      selectedSlugs.value = toggleItem(selectedSlugs.value, slug)
      partlySelectedSlugs.value = partlySelectedSlugs.value.filter((other) => other !== slug)
      selectCategoriesInLibrary()
      searchLater()
    },
  }
}
