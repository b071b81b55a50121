/*
 * Makes the search usable in an app whose store already exists, and starts one watcher for the
 * open book and one for the library. Both watchers run their callbacks immediately, so the state
 * that they read must be in the store by then.
 */
import type { Plugin } from 'vue'
import { type AppStore, registerStoreModule } from '@/core/store'
import { searchBookOnChange } from '@/search/element/searchBookOnChange'
import { searchLibraryOnChange } from '@/search/element/searchLibrary'
import SwBookSearch from '@/search/element/SwBookSearch.vue'
import SwPage from '@/search/element/SwPage.vue'
import SwPageHeader from '@/search/element/SwPageHeader.vue'
import { SwResultsStore } from '@/search/element/SwResultsStore'
import SwVirtualKeyboard from '@/search/element/SwVirtualKeyboard.vue'

/** Registers the components and the store module of the search. `installSearch` loads it when it is needed. */
export const searchPlugin: Plugin<[AppStore]> = {
  install(app, store) {
    // Must come before `searchLibraryOnChange`, whose watcher reads `SwResultsStore/results` at
    // once.
    registerStoreModule(store, 'SwResultsStore', SwResultsStore)
    // `searchComponents` refers to these components in kebab case, such as "sw-book-search", which
    // Vue resolves to the names used here.
    app.component('SwBookSearch', SwBookSearch)
    app.component('SwPage', SwPage)
    app.component('SwPageHeader', SwPageHeader)
    app.component('SwVirtualKeyboard', SwVirtualKeyboard)
    searchBookOnChange(store)
    searchLibraryOnChange(store)
  },
}
