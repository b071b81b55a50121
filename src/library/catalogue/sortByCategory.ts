import { Brands } from '@/core/constants/application/Brands'
import { compareNames } from '@/library/catalogue/compareNames'

const orders = new Map<string, readonly string[]>([
  [
    Brands.QOR,
    [
      'recent',
      'SuggestedBook',
      'new',
      'Children',
      'Short Stories',
      'Novels',
      'Drama',
      'Verse',
      'Ideas',
      'History',
      'Science',
      'Religion',
    ],
  ],
  [
    Brands.VORLA,
    [
      'recent',
      'new',
      'Hindu',
      'Zoroastrian',
      'Judaism',
      'Jainism',
      'Confucian',
      'Buddhist',
      'Tao',
      'Christian',
      'Islam',
      'Bahá’í',
    ],
  ],
])

/** Compares categories: those that the edition puts in an order come first. */
export function sortByCategory(first: string, second: string, edition: string): number {
  const order = orders.get(edition) ?? []
  const placeOf = (name: string): number => order.indexOf(name.trim()) + 1 || order.length + 1
  return placeOf(first) - placeOf(second) || compareNames(first.trim(), second.trim())
}
