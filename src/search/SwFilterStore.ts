import type { ActionStore, ReadStore } from '@/core/store'

export interface SearchGenre {
  name: string
  checked: boolean
}

export interface SearchCategory {
  /** As it stands in addresses. */
  name: string
  /** As the books write it. */
  originalName: string
  checked: boolean
  /** Some of its genres are checked. */
  hasChecked: boolean
  genres: SearchGenre[]
}

/** The categories of a library language as the server lists them. */
export interface ListedCategory {
  name: string
  originalName: string
  genres: string[]
}

interface LanguageFilter {
  hasChecked: boolean
  categories: SearchCategory[]
  /** Names that were checked although no book has them: there nothing is found. */
  withoutBooks: string[]
}

interface State {
  filterByLang: Record<string, LanguageFilter>
}

/** A genre is chosen instead of its whole category. */
interface Toggled {
  lang: string
  category: string
  genre?: string
}

type Store = ActionStore<State>

const isChosen = ({ checked, hasChecked }: SearchCategory): boolean => checked || hasChecked

const createCategory = (
  { name, originalName, genres }: ListedCategory,
  checked: boolean,
  checkedGenres: string[] = [],
): SearchCategory => {
  const listed = genres.map((genre) => ({ name: genre, checked: checkedGenres.includes(genre) }))
  return { name, originalName, checked, hasChecked: listed.some((genre) => genre.checked), genres: listed }
}

const toFilter = (categories: SearchCategory[], withoutBooks: string[] = []): LanguageFilter => ({
  categories,
  withoutBooks,
  hasChecked: withoutBooks.length > 0 || categories.some(isChosen),
})

const listGenres = ({ genres }: SearchCategory): string[] => genres.map(({ name }) => name)
const listChecked = ({ genres }: SearchCategory): string[] =>
  genres.filter(({ checked }) => checked).map(({ name }) => name)

function change(state: State, lang: string, turn: (category: SearchCategory) => SearchCategory): void {
  const filter = state.filterByLang[lang]
  if (filter) state.filterByLang[lang] = toFilter(filter.categories.map(turn))
}

/** The categories and genres among which one searches, for each library language. */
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
      state.filterByLang[store.getters['SwContextStore/getLang']]?.categories.filter(isChosen) ?? [],
  },
  mutations: {
    /** What was checked before stays so. */
    setCategories(state: State, { lang, categories }: { lang: string; categories: ListedCategory[] }): void {
      const earlier = new Map(
        state.filterByLang[lang]?.categories.map((category) => [category.name, category]),
      )
      state.filterByLang[lang] = toFilter(
        categories.map((category) => {
          const known = earlier.get(category.name)
          return createCategory(category, known?.checked ?? false, known && listChecked(known))
        }),
        state.filterByLang[lang]?.withoutBooks,
      )
    },
    checkCategories(state: State, { lang, categories }: { lang: string; categories: string[] }): void {
      const listed = state.filterByLang[lang]?.categories
      if (!listed) return
      state.filterByLang[lang] = toFilter(
        listed.map((category) =>
          createCategory({ ...category, genres: listGenres(category) }, categories.includes(category.name)),
        ),
        categories.filter((name) => !listed.some((category) => category.name === name)),
      )
    },
    toggle(state: State, { lang, category: name, genre }: Toggled): void {
      change(state, lang, (category) => {
        if (category.name !== name) return category
        const listed = { ...category, genres: listGenres(category) }
        if (genre === undefined) return createCategory(listed, !isChosen(category))
        const checked = listChecked(category)
        return createCategory(
          listed,
          false,
          checked.includes(genre) ? checked.filter((other) => other !== genre) : [...checked, genre],
        )
      })
    },
  },
  actions: {
    /** Checks exactly these categories; the search follows what is checked. */
    async performToggleCheckedAndSearch(
      store: Store,
      choice: { lang: string; categories: string[] },
    ): Promise<void> {
      store.commit('SwFilterStore/checkCategories', choice)
    },
    async toggleChecked(store: Store, toggled: Toggled): Promise<void> {
      store.commit('SwFilterStore/toggle', toggled)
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
