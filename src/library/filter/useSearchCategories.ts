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
const BUTTON_LANGUAGE = 'en'

/**
 * The category buttons of the search page. They determine in which categories the full-text search finds passages. The
 * search results have a filter of their own with the same categories, in `SwFilterStore`. A click on a button changes
 * this filter, and a change in the filter changes the buttons.
 */
export function useSearchCategories(buttons: CategoryButton[]): CategorySelection {
  const store = useAppStore()
  const { getters } = store
  const hasButton = (slug: string): boolean => buttons.some((button) => button.slug === slug)
  const listFilterCategories = () => getters['SwFilterStore/getCategories'](BUTTON_LANGUAGE)

  const previousPage = getters['ContextStore/getPreviousRoute']?.name
  const previousSearcher =
    previousPage === RouteNames.CATEGORY
      ? getters['LibraryStore/getCategorySearcher']
      : getters['LibraryStore/getLibrarySearcher']
  /** The categories that were selected on the previous page. Some of them have no button, for example "recent". */
  const previousSlugs = (previousSearcher?.categories ?? []).map(encodeStringToPath)
  const initialSlugs = previousSlugs.filter(hasButton)

  /** The buttons that are selected now. */
  const selectedSlugs = ref([...initialSlugs])
  const partlySelectedSlugs = ref<string[]>([])

  /** Selects the same categories in the library, where the user may return. */
  const selectCategoriesInLibrary = (): void =>
    store.commit(
      'LibraryStore/setLibrarySearcher',
      createSearcherWithCategories(store, buttons, selectedSlugs.value),
    )

  /** Selects the same categories in the filter of the search results, which then starts a search. */
  const searchSelectedCategories = (): Promise<void> =>
    store.dispatch('SwFilterStore/performToggleCheckedAndSearch', {
      lang: BUTTON_LANGUAGE,
      categories: selectedSlugs.value,
    })
  const searchLater = debounce(searchSelectedCategories, SEARCH_DELAY_MS)

  function toggleCategory(slug: string): void {
    selectedSlugs.value = toggleItem(selectedSlugs.value, slug)
    partlySelectedSlugs.value = partlySelectedSlugs.value.filter((other) => other !== slug)
    selectCategoriesInLibrary()
    searchLater()
  }

  function updatePartlySelectedSlugs(): void {
    const categories = listFilterCategories().filter(({ hasChecked }) => hasChecked)
    partlySelectedSlugs.value = categories.map(({ name }) => name)
  }

  /** Selects the categories that are checked in the filter of the search results. */
  function selectCheckedCategories(): void {
    const categories = listFilterCategories()
    if (!categories.length) return
    const checkedCategories = categories.filter(({ checked }) => checked)
    selectedSlugs.value = checkedCategories.map(({ name }) => name).filter(hasButton)
    updatePartlySelectedSlugs()
    selectCategoriesInLibrary()
  }

  /** False until the filter of the search results has loaded its categories. */
  const isReady = computed(() => getters['SwFilterStore/getFilterReady'](BUTTON_LANGUAGE))
  watch(
    isReady,
    async (isNowReady) => {
      if (!isNowReady) return
      const isFilterInUse = getters['SwFilterStore/filterByLang'][BUTTON_LANGUAGE]?.hasChecked
      // If the user returns from a book, the search results still have their checked categories.
      if (previousPage === RouteNames.PRESENT_PUBLICATION && isFilterInUse) {
        selectCheckedCategories()
        return
      }
      // Without categories on the previous page, the filter stays as it is.
      if (previousSlugs.length) await searchSelectedCategories()
      updatePartlySelectedSlugs()
    },
    { immediate: true },
  )

  const unsubscribe = store.subscribeAction({
    async after({ type }) {
      // `performToggleCheckedAndSearch` is missing here, because the buttons dispatch it themselves.
      const hasUserChangedFilter =
        type === 'SwFilterStore/toggleChecked' || type === 'SwFilterStore/resetUserFilter'
      if (!hasUserChangedFilter) return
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
  // In other languages, the buttons are hidden. When they appear again, they show the initial selection.
  watch(language, (newLanguage) => {
    if (newLanguage === BUTTON_LANGUAGE) selectedSlugs.value = [...initialSlugs]
  })

  return { selectedSlugs, partlySelectedSlugs, isReady, language, toggleCategory }
}
