import { Brands, type Brand } from '@/core/constants/application/Brands'
import { LibraryCategoryKeys } from '@/core/constants/navigation/LibraryCategoryKeys'
import { CategoryIconLists } from '@/library/catalogue/CategoryIconLists'
import { compareNames } from '@/library/catalogue/compareNames'

const { NEW, RECENT, SUGGESTED_BOOK } = LibraryCategoryKeys

const namesOf = (edition: Brand): string[] => CategoryIconLists[edition].map(({ name }) => name)

const orders = new Map<string, readonly string[]>([
  [Brands.QOR, [RECENT, SUGGESTED_BOOK, ...namesOf(Brands.QOR)]],
  [Brands.VORLA, [RECENT, NEW, ...namesOf(Brands.VORLA)]],
])

/** Compares categories: those that the edition puts in an order come first. */
export function sortByCategory(first: string, second: string, edition: string): number {
  const order = orders.get(edition) ?? []
  const placeOf = (name: string): number => order.indexOf(name.trim()) + 1 || order.length + 1
  return placeOf(first) - placeOf(second) || compareNames(first.trim(), second.trim())
}
