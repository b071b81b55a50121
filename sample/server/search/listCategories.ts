import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { ListedCategory } from '@/search/SwFilterStore'
import type { BookEntry } from '../../library/publishing/Publication'

const byName = (a: string, b: string): number => a.localeCompare(b)

/** The categories of the books, each with the genres of its own. */
export function listCategories(books: BookEntry[]): ListedCategory[] {
  const genresOf = new Map<string, Set<string>>()
  for (const { category, genres } of books) {
    genresOf.set(category, new Set([...(genresOf.get(category) ?? []), ...genres]))
  }
  return [...genresOf.keys()].toSorted(byName).map((originalName) => ({
    name: encodeStringToPath(originalName),
    originalName,
    genres: [...(genresOf.get(originalName) ?? [])].toSorted(byName),
  }))
}
