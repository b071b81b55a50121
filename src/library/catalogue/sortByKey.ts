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

/** Compares with `<` and `>`, so "Z" comes before "a", and "10" before "2". */
export const compareValues = (first: Key, second: Key): number =>
  first < second ? -1 : first > second ? 1 : 0

/** Sorts the array in place. Each key is calculated only once. */
export function sortByKey<Item>(items: Item[], order: SortOrder<Item>): Item[] {
  const { getKey, getSecondKey = () => 0, compareTies = () => 0, descending = false } = order
  const direction = descending ? -1 : 1
  const itemsWithKeys = items.map((item) => ({ item, key: getKey(item), secondKey: getSecondKey(item) }))
  itemsWithKeys.sort(
    (first, second) =>
      direction *
      (compareValues(first.key, second.key) ||
        first.secondKey - second.secondKey ||
        compareTies(first.item, second.item)),
  )
  itemsWithKeys.forEach(({ item }, index) => {
    items[index] = item
  })
  return items
}
