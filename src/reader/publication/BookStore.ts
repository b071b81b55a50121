import { bookActions } from '@/reader/publication/book/bookActions'
import { bookMutations } from '@/reader/publication/book/bookMutations'
import { createBookState } from '@/reader/publication/book/BookState'
import { contentGetters } from '@/reader/publication/book/contentGetters'
import { metaGetters } from '@/reader/publication/book/metaGetters'
import { narrationGetters } from '@/reader/publication/book/narrationGetters'
import { textGetters } from '@/reader/publication/book/textGetters'
import type { PublicationTypeStore } from '@/reader/publication/PublicationTypeStore'

/** What the reader knows of the open book: meta, paragraphs, their text as far as loaded, and the narration. */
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
