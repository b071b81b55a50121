import type { ActionStore, ReadStore } from '@/core/store'

export interface SearchGenre {
  name: string
  checked: boolean
}

export interface SearchCategory {
  /** The name in URLs. */
  name: string
  /** The name in the catalogue. */
  originalName: string
  /** Whether the whole category is checked. Its genres are then not checked themselves. */
  checked: boolean
  /** Whether at least one genre is checked. */
  hasChecked: boolean
  genres: SearchGenre[]
}

/** A category in the response of the server. */
export interface ListedCategory {
  name: string
  originalName: string
  genres: string[]
}

interface LanguageFilter {
  /** Whether at least one category or genre is checked. */
  hasChecked: boolean
  categories: SearchCategory[]
  /**
   * The names of checked categories that have no books in this language. If only these are checked, nothing is found.
   */
  categoriesWithoutBooks: string[]
}

interface State {
  /** The filter for each language of the catalogue. */
  filterByLang: Record<string, LanguageFilter>
}

/** The category or genre whose checkbox the user has clicked. */
interface FilterChoice {
  lang: string
  category: string
  genre?: string
}

type Store = ActionStore<State>

const hasSelection = ({ checked, hasChecked }: SearchCategory): boolean => checked || hasChecked

const createCategory = (
  { name, originalName, genres }: ListedCategory,
  checked: boolean,
  checkedGenres: string[] = [],
): SearchCategory => {
  const searchGenres = genres.map((genre) => ({ name: genre, checked: checkedGenres.includes(genre) }))
  const hasChecked = searchGenres.some((genre) => genre.checked)
  return { name, originalName, checked, hasChecked, genres: searchGenres }
}

const createFilter = (
  categories: SearchCategory[],
  categoriesWithoutBooks: string[] = [],
): LanguageFilter => ({
  categories,
  categoriesWithoutBooks,
  hasChecked: categoriesWithoutBooks.length > 0 || categories.some(hasSelection),
})

const listGenreNames = ({ genres }: SearchCategory): string[] => genres.map(({ name }) => name)
const listCheckedGenres = ({ genres }: SearchCategory): string[] =>
  genres.filter(({ checked }) => checked).map(({ name }) => name)

/** Updates the categories. Clears `categoriesWithoutBooks`, because the user has no checkboxes to uncheck them. */
function updateCategories(
  state: State,
  lang: string,
  update: (category: SearchCategory) => SearchCategory,
): void {
  const filter = state.filterByLang[lang]
  if (filter) state.filterByLang[lang] = createFilter(filter.categories.map(update))
}

/** The categories and genres to which the user has limited the search, for each language of the catalogue. */
export const SwFilterStore = {
  state: (): State => ({ filterByLang: {} }),
  getters: {
    filterByLang: (state: State): Record<string, LanguageFilter> => state.filterByLang,
    getFilterReady:
      (state: State) =>
      (lang: string): boolean =>
        lang in state.filterByLang,
    getCategories:
      (state: State) =>
      (lang: string): SearchCategory[] =>
        state.filterByLang[lang]?.categories ?? [],
    getSelectedCategories: (state: State, store: ReadStore): SearchCategory[] =>
      state.filterByLang[store.getters['SwContextStore/getLang']]?.categories.filter(hasSelection) ?? [],
  },
  mutations: {
    /** Replaces the categories after a response of the server. Those that were checked stay checked. */
    setCategories(state: State, { lang, categories }: { lang: string; categories: ListedCategory[] }): void {
      const oldCategories = new Map(
        state.filterByLang[lang]?.categories.map((category) => [category.name, category]),
      )
      state.filterByLang[lang] = createFilter(
        categories.map((category) => {
          const oldCategory = oldCategories.get(category.name)
          return createCategory(
            category,
            oldCategory?.checked ?? false,
            oldCategory && listCheckedGenres(oldCategory),
          )
        }),
        state.filterByLang[lang]?.categoriesWithoutBooks,
      )
    },
    /** Checks these categories and no others. */
    checkCategories(state: State, { lang, categories }: { lang: string; categories: string[] }): void {
      const oldCategories = state.filterByLang[lang]?.categories
      if (!oldCategories) return
      state.filterByLang[lang] = createFilter(
        oldCategories.map((category) =>
          createCategory(
            { ...category, genres: listGenreNames(category) },
            categories.includes(category.name),
          ),
        ),
        categories.filter((name) => !oldCategories.some((category) => category.name === name)),
      )
    },
    /**
     * With `genre`, checks or unchecks only this genre. Otherwise checks the whole category or, if any part of it is
     * checked, unchecks all of it.
     */
    toggle(state: State, { lang, category: name, genre }: FilterChoice): void {
      updateCategories(state, lang, (category) => {
        if (category.name !== name) return category
        const listedCategory = { ...category, genres: listGenreNames(category) }
        if (genre === undefined) return createCategory(listedCategory, !hasSelection(category))
        const oldGenres = listCheckedGenres(category)
        const newGenres = oldGenres.includes(genre)
          ? oldGenres.filter((other) => other !== genre)
          : [...oldGenres, genre]
        return createCategory(listedCategory, false, newGenres)
      })
    },
  },
  actions: {
    /** Checks these categories and no others. `searchLibraryOnChange` notices the change and starts the search. */
    async performToggleCheckedAndSearch(
      store: Store,
      choice: { lang: string; categories: string[] },
    ): Promise<void> {
      store.commit('SwFilterStore/checkCategories', choice)
    },
    async toggleChecked(store: Store, choice: FilterChoice): Promise<void> {
      store.commit('SwFilterStore/toggle', choice)
    },
    async resetUserFilter(store: Store, { lang }: { lang: string }): Promise<void> {
      store.commit('SwFilterStore/checkCategories', { lang, categories: [] })
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    SwFilterStore: typeof SwFilterStore
  }
}
