import { debounce } from 'es-toolkit'
import { computed, nextTick, onBeforeUnmount, ref, watch } from 'vue'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { CategoryButton } from '@/library/filter/CategoryButton'
import type { CategorySelection } from '@/library/filter/CategorySelection'
import { createSearcherWithCategories } from '@/library/filter/createSearcherWithCategories'

const DELAY = 500
/** The only language with buttons. */
const lang = 'en'

/** On the search page the buttons stand for the categories in which one searches. */
export function useSearchCategories(entries: CategoryButton[]): CategorySelection {
  const store = useAppStore()
  const { getters } = store
  const previousPage = getters['ContextStore/getPreviousRoute']?.name
  const searcher =
    previousPage === RouteNames.CATEGORY
      ? getters['LibraryStore/getCategorySearcher']
      : getters['LibraryStore/getLibrarySearcher']
  const preselected = (searcher?.categories ?? []).map(encodeStringToPath)
  const initial = preselected.filter((slug) => entries.some((entry) => entry.slug === slug))

  const selected = ref([...initial])
  const partly = ref<string[]>([])
  const isReady = computed(() => getters['SwFilterStore/getFilterReady'](lang))

  /** The library shows the same categories when one goes back to it. */
  const keepInLibrary = (): void =>
    store.commit(
      'LibraryStore/setLibrarySearcher',
      createSearcherWithCategories(store, entries, selected.value),
    )

  const search = (): Promise<void> =>
    store.dispatch('SwFilterStore/performToggleCheckedAndSearch', { lang, categories: selected.value })
  const searchSoon = debounce(search, DELAY)

  function findPartly(): void {
    partly.value = getters['SwFilterStore/getCategories'](lang)
      .filter(({ hasChecked }) => hasChecked)
      .map(({ name }) => name)
  }

  function takeFromSearch(): void {
    const categories = getters['SwFilterStore/getCategories'](lang)
    if (!categories.length) return
    selected.value = categories
      .filter(({ name, checked }) => checked && entries.some(({ slug }) => slug === name))
      .map(({ name }) => name)
    findPartly()
    keepInLibrary()
  }

  watch(
    isReady,
    async (isNowReady) => {
      if (!isNowReady) return
      const hasChecked = getters['SwFilterStore/filterByLang'][lang]?.hasChecked
      if (previousPage === RouteNames.PRESENT_PUBLICATION && hasChecked) {
        takeFromSearch()
        return
      }
      if (preselected.length) await search()
      findPartly()
    },
    { immediate: true },
  )

  const stopFollowing = store.subscribeAction({
    async after({ type }) {
      if (type !== 'SwFilterStore/toggleChecked' && type !== 'SwFilterStore/resetUserFilter') return
      searchSoon.cancel()
      await nextTick()
      takeFromSearch()
    },
  })
  onBeforeUnmount(() => {
    stopFollowing()
    searchSoon.flush()
  })

  const language = computed(() => getters['SwContextStore/getLang'])
  watch(language, (now) => {
    if (now === lang) selected.value = [...initial]
  })

  return {
    selectedSlugs: selected,
    partlySelectedSlugs: partly,
    isReady,
    language,
    toggleCategory(slug) {
      const others = selected.value.filter((other) => other !== slug)
      selected.value = others.length < selected.value.length ? others : [...others, slug]
      partly.value = partly.value.filter((other) => other !== slug)
      keepInLibrary()
      searchSoon()
    },
  }
}
