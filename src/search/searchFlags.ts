import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { AppStore } from '@/core/store'

export interface SearchFlags {
  /** Whether the user searches in the open book. */
  isBookSearchShown: boolean
  /** Whether the open book was opened from the search page. */
  isFromSearchShown: boolean
  /** Set when the user opens the search page before the code of the search is loaded. No other code depends on it. */
  isSearchLoadingStopped: boolean
  /** Whether the code of the search is loaded. */
  isSearchLoaded: boolean
  /** The direction in which the user has last scrolled the search results. The page has a CSS class for it. */
  searchSegmentScroll: { direction: 'up' | 'down' } | null
  /** True while the search page is open. Until then, the toolbar on that page is invisible. */
  searchPageResultsInitialized: boolean
}

const { read, write } = createFieldAccessors<SearchFlags>()

/** The state of the search that pages and toolbars need before its code is loaded. A part of `ContextStore`. */
export const searchFlags = {
  state: (): SearchFlags => ({
    isBookSearchShown: false,
    isFromSearchShown: false,
    isSearchLoadingStopped: false,
    isSearchLoaded: false,
    searchSegmentScroll: null,
    searchPageResultsInitialized: false,
  }),
  getters: {
    getIsBookSearchShown: read('isBookSearchShown'),
    getIsFromSearchShown: read('isFromSearchShown'),
    isSearchLoadingStopped: read('isSearchLoadingStopped'),
    isSearchLoaded: read('isSearchLoaded'),
    getSearchSegmentScroll: read('searchSegmentScroll'),
    isSearchPageResultsInitialized: read('searchPageResultsInitialized'),
    /** While the user searches or looks at a search result, the visible text does not count as read. */
    shouldNotTrackProgress: (state: SearchFlags): boolean =>
      state.isBookSearchShown || state.isFromSearchShown,
  },
  mutations: {
    setIsBookSearchShown: write('isBookSearchShown'),
    setIsFromSearchShown: write('isFromSearchShown'),
    stopSearchLoading: write('isSearchLoadingStopped'),
    setSearchLoaded: write('isSearchLoaded'),
    setSearchSegmentScroll: write('searchSegmentScroll'),
    setSearchPageResultsInitialized: write('searchPageResultsInitialized'),
  },
  actions: {
    async stopSearchLoading(store: AppStore, value: boolean): Promise<void> {
      store.commit('ContextStore/stopSearchLoading', value)
    },
    async setSearchLoaded(store: AppStore, value: boolean): Promise<void> {
      store.commit('ContextStore/setSearchLoaded', value)
    },
    async setSearchSegmentScroll(store: AppStore, value: SearchFlags['searchSegmentScroll']): Promise<void> {
      store.commit('ContextStore/setSearchSegmentScroll', value)
    },
  },
}
