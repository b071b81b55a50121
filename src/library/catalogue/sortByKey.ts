type Key = string | number

export interface SortOrder<Item> {
  getKey: (item: Item) => Key
  /** Returns the key for items whose first keys are equal. */
  getSecondKey?: (item: Item) => number
  /** Compares items whose keys are all equal. Without it, they keep their order. */
  compareTies?: (first: Item, second: Item) => number
  /** Also reverses the order of items with equal keys. */
  descending?: boolean
}

/** Compares with `<` and `>`, which sorts capital letters before small ones. */
export const compareValues = (first: Key, second: Key): number =>
  first < second ? -1 : first > second ? 1 : 0

/** Sorts the array in place. Each key is calculated only once. */
export function sortByKey<Item>(items: Item[], order: SortOrder<Item>): Item[] {
  const { getKey, getSecondKey = () => 0, compareTies = () => 0, descending = false } = order
  const direction = descending ? -1 : 1
  const keyed = items.map((item) => ({ item, key: getKey(item), secondKey: getSecondKey(item) }))
  keyed.sort(
    (first, second) =>
      direction *
      (compareValues(first.key, second.key) ||
        first.secondKey - second.secondKey ||
        compareTies(first.item, second.item)),
  )
  keyed.forEach(({ item }, index) => {
    items[index] = item
  })
  return items
}
