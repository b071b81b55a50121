import type { BookEntry } from '../../library/publishing/Publication'
import { listAllBooks } from '../files/listAllBooks'
import type { Publications } from '../files/Publications'
import { readPublishedParagraphs } from './readPublishedParagraphs'
import { TextIndex } from './TextIndex'

/** The searchable texts of the library, an index for each language. */
export interface TextIndexes {
  /** The first call reads the published files, later ones what has changed since. */
  load: () => Promise<TextIndex[]>
}

export function createTextIndexes(publications: Publications): TextIndexes {
  const indexes = new Map<string, TextIndex>()
  const known = new Map<string, BookEntry>()
  let readHash = ''
  let reading = Promise.resolve()

  function forget({ id, language }: BookEntry): void {
    indexes.get(language)?.remove(id)
    known.delete(id)
  }

  async function readNew(): Promise<void> {
    const hash = publications.getCatalogueHash()
    if (hash === readHash) return
    const books = new Map(listAllBooks(publications.getCatalogue()).map((book) => [book.id, book]))
    for (const book of [...known.values()]) {
      const listed = books.get(book.id)
      if (listed?.version !== book.version || listed.language !== book.language) forget(book)
    }
    for (const book of books.values()) {
      if (known.has(book.id)) continue
      const index = indexes.get(book.language) ?? new TextIndex(book.language)
      indexes.set(book.language, index)
      index.add(book, await readPublishedParagraphs(publications, book.id))
      known.set(book.id, book)
    }
    readHash = hash
  }

  return {
    async load() {
      reading = reading.catch(() => undefined).then(readNew)
      await reading
      return [...indexes.values()]
    },
  }
}
