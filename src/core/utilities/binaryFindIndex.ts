/**
 * Returns the index of the first item that matches, or the length of the list if none does.
 * This is a binary search: all items after the first match must match, too.
 */
export function binaryFindIndex<T>(items: readonly T[], matches: (item: T) => boolean): number {
  let low = 0
  let high = items.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (matches(items[middle] as T)) high = middle
    else low = middle + 1
  }
  return low
}
