import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'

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

/** A builder that holds what the given searcher looks for, so that a variant can be made of it. */
export function searcherToBuilder(searcher?: LibrarySearcher | null): LibrarySearcherBuilder {
  const values: SearcherValues = { ...searcher }
  const builder = { build: () => new LibrarySearcher(values) } as LibrarySearcherBuilder
  for (const [setter, field] of Object.entries(setters)) {
    Object.assign(builder, {
      [setter]: (value: unknown) => Object.assign(values, { [field]: value }) && builder,
    })
  }
  return builder
}

export const getSearcherBuilder = (): LibrarySearcherBuilder => searcherToBuilder()
