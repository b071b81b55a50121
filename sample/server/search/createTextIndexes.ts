import type { BookEntry } from '../../library/publishing/Publication'
import { listAllBooks } from '../files/listAllBooks'
import type { Publications } from '../files/Publications'
import { readPublishedParagraphs } from './readPublishedParagraphs'
import { TextIndex } from './TextIndex'

/** The full-text indexes of the catalogue, one for each language. */
export interface TextIndexes {
  /** Returns the indexes. Creates them at the first call, and updates them if the catalogue has changed. */
  load: () => Promise<TextIndex[]>
}

export function createTextIndexes(publications: Publications): TextIndexes {
  const indexes = new Map<string, TextIndex>()
  const indexedBooks = new Map<string, BookEntry>()
  let indexedCatalogueHash = ''
  let lastUpdate = Promise.resolve()

  function removeBook({ id, language }: BookEntry): void {
    indexes.get(language)?.removeBook(id)
    indexedBooks.delete(id)
  }

  async function updateIndexes(): Promise<void> {
    const hash = publications.getCatalogueHash()
    if (hash === indexedCatalogueHash) return
    const books = new Map(listAllBooks(publications.getCatalogue()).map((book) => [book.id, book]))
    for (const indexed of [...indexedBooks.values()]) {
      const current = books.get(indexed.id)
      if (current?.version !== indexed.version || current.language !== indexed.language) removeBook(indexed)
    }
    for (const book of books.values()) {
      if (indexedBooks.has(book.id)) continue
      const index = indexes.get(book.language) ?? new TextIndex(book.language)
      indexes.set(book.language, index)
      index.addBook(book, await readPublishedParagraphs(publications, book.id))
      indexedBooks.set(book.id, book)
    }
    indexedCatalogueHash = hash
  }

  return {
    async load() {
      // Each update waits for the previous one. Otherwise, two searches at the same time could add a book twice.
      lastUpdate = lastUpdate.catch(() => undefined).then(updateIndexes)
      await lastUpdate
      return [...indexes.values()]
    },
  }
}
