/*
 * Collects the genres of all books by category, then turns the groups into sorted lists with a
 * path name for each category.
 */
import { encodeStringToPath } from '@/core/utilities/encodeStringToPath'
import type { ListedCategory } from '@/search/SwFilterStore'
import type { BookEntry } from '../../library/publishing/Publication'

const compareNames = (a: string, b: string): number => a.localeCompare(b)

/** Returns the categories of the books with their genres, in alphabetical order. */
export function listCategories(books: BookEntry[]): ListedCategory[] {
  const genresByCategory = new Map<string, Set<string>>()
  for (const { category, genres } of books) {
    // The set merges repeated genres: books with [a, b] and [b, c] give a, b, c. A category
    // without genres stays, with an empty list.
    genresByCategory.set(category, new Set([...(genresByCategory.get(category) ?? []), ...genres]))
  }
  return [...genresByCategory]
    .map(([originalName, genres]) => ({
      name: encodeStringToPath(originalName),
      originalName,
      genres: [...genres].toSorted(compareNames),
    }))
    .toSorted((a, b) => compareNames(a.originalName, b.originalName))
}
