import type { Plugin } from 'vue'
import type { AppStore } from '@/core/store'
import { followOpenedBook } from '@/search/element/followOpenedBook'
import SwBookSearch from '@/search/element/SwBookSearch.vue'

/** The parts of the search that no page needs before somebody searches. */
export const searchElement: Plugin<[AppStore]> = {
  install(app, store) {
    app.component('SwBookSearch', SwBookSearch)
    followOpenedBook(store)
  },
}
