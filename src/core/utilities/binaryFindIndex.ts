/**
 * Index of the first item that matches, the list's length when none does.
 * Searches by halving: behind a matching item all others must match too.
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
