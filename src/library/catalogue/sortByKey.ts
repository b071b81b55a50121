type Key = string | number

export interface SortOrder<Item> {
  keyOf: (item: Item) => Key
  /** Decides between equal keys. */
  secondKeyOf?: (item: Item) => number
  /** Decides between items whose keys are all equal; without it they stay in their order. */
  compareTies?: (first: Item, second: Item) => number
  /** Turns ties round too. */
  descending?: boolean
}

export const compareValues = (first: Key, second: Key): number =>
  first < second ? -1 : first > second ? 1 : 0

/** Sorts in place; each key is made once. */
export function sortByKey<Item>(items: Item[], order: SortOrder<Item>): Item[] {
  const { keyOf, secondKeyOf = () => 0, compareTies = () => 0, descending = false } = order
  const direction = descending ? -1 : 1
  const keyed = items.map((item) => ({ item, key: keyOf(item), secondKey: secondKeyOf(item) }))
  keyed.sort(
    (first, second) =>
      direction *
      (compareValues(first.key, second.key) ||
        first.secondKey - second.secondKey ||
        compareTies(first.item, second.item)),
  )
  keyed.forEach(({ item }, place) => {
    items[place] = item
  })
  return items
}
