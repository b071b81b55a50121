import { Brands, type Brand } from '@/core/constants/application/Brands'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { CategoryIconLists } from '@/library/catalogue/CategoryIconLists'
import { compareNames } from '@/library/catalogue/compareNames'

const { NEW, RECENT, SUGGESTED_BOOK } = LibraryCategoryKeys

const getCategoryNames = (edition: Brand): string[] => CategoryIconLists[edition].map(({ name }) => name)

const categoryOrders = new Map<string, readonly string[]>([
  // The list of the Qor edition already contains the category "new".
  [Brands.QOR, [RECENT, SUGGESTED_BOOK, ...getCategoryNames(Brands.QOR)]],
  [Brands.VORLA, [RECENT, NEW, ...getCategoryNames(Brands.VORLA)]],
])

/** Compares two category names. The categories of the edition come first, in its order. The others follow by name. */
export function sortByCategory(first: string, second: string, edition: string): number {
  const order = categoryOrders.get(edition) ?? []
  const getPosition = (name: string): number => {
    const position = order.indexOf(name.trim())
    return position === -1 ? order.length : position
  }
  return getPosition(first) - getPosition(second) || compareNames(first.trim(), second.trim())
}
