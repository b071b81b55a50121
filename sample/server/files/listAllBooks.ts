import type { BookEntry } from '../../library/publishing/Publication'
import type { Catalogue } from '../../library/publishing/publishLibrary'

/** Every book of the catalogue, those inside collections too. */
export const listAllBooks = (catalogue: Catalogue): BookEntry[] =>
  Object.values(catalogue)
    .flat()
    .flatMap((entry) => (entry.type === 'Collection' ? entry.items : [entry]))
