import type { BookEntry } from '../../library/publishing/Publication'
import type { Catalogue } from '../../library/publishing/publishLibrary'

/** Returns the books of the catalogue, including those in collections. */
export const listAllBooks = (catalogue: Catalogue): BookEntry[] =>
  Object.values(catalogue)
    .flat()
    .flatMap((entry) => (entry.type === 'Collection' ? entry.items : [entry]))
