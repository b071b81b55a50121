import { bookActions } from '@/reader/publication/book/bookActions'
import { bookMutations } from '@/reader/publication/book/bookMutations'
import { createBookState } from '@/reader/publication/book/BookState'
import { contentGetters } from '@/reader/publication/book/contentGetters'
import { metaGetters } from '@/reader/publication/book/metaGetters'
import { narrationGetters } from '@/reader/publication/book/narrationGetters'
import { textGetters } from '@/reader/publication/book/textGetters'
import type { PublicationTypeStore } from '@/reader/publication/PublicationTypeStore'

/** The open book: its metadata, its paragraphs with the text that is already loaded, and its narration data. */
export const BookStore = {
  state: createBookState,
  getters: { ...metaGetters, ...contentGetters, ...textGetters, ...narrationGetters },
  mutations: bookMutations,
  actions: bookActions,
} satisfies PublicationTypeStore

declare module '@/core/store' {
  interface LateStoreModules {
    BookStore: typeof BookStore
  }
}
