import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'

/** The setters of the builder, with the field of the searcher that each of them sets. */
const setters = {
  setState: 'state',
  setLanguage: 'lang',
  setFilter: 'term',
  setAuthorSlug: 'authorSlug',
  setCategory: 'category',
  setPublicationsStateFilter: 'stateFilter',
  setAllowBookList: 'allowBookList',
  setCategories: 'categories',
  setExcludedCategories: 'excludedCategories',
  setDurations: 'durations',
  setDifficultyRange: 'difficultyRange',
  setCollectionId: 'collectionId',
  setGenres: 'genres',
  setCollectionIncluded: 'isCollectionIncluded',
  setBooksIncluded: 'isBooksIncluded',
  setAudio: 'audio',
  setWithoutAudio: 'withoutAudio',
  setOffline: 'offline',
} as const

type Setters = {
  [Setter in keyof typeof setters]: (
    value?: SearcherValues[(typeof setters)[Setter]],
  ) => LibrarySearcherBuilder
}

export type LibrarySearcherBuilder = Setters & { build(): LibrarySearcher }

/** Creates a builder that starts with the values of an existing searcher. */
export function searcherToBuilder(searcher?: LibrarySearcher | null): LibrarySearcherBuilder {
  const values: SearcherValues = { ...searcher }
  const builder = { build: () => new LibrarySearcher(values) } as LibrarySearcherBuilder
  for (const [setter, field] of Object.entries(setters)) {
    const setValue = (value: unknown): LibrarySearcherBuilder => {
      Object.assign(values, { [field]: value })
      return builder
    }
    Object.assign(builder, { [setter]: setValue })
  }
  return builder
}

export const getSearcherBuilder = (): LibrarySearcherBuilder => searcherToBuilder()
