import { compareValues, sortByKey } from '@/library/catalogue/sortByKey'

/** Sorts the array in place. The compilation that was changed last comes first. */
export const sortCompilations = <Compilation extends { modifiedAt?: number; title?: string }>(
  compilations: Compilation[],
): Compilation[] =>
  sortByKey(compilations, {
    // Without a time, a compilation counts as the oldest: the number 5 is a time in 1970.
    getKey: ({ modifiedAt }) => modifiedAt || 5,
    compareTies: (first, second) => compareValues(first.title ?? '', second.title ?? ''),
    descending: true,
  })
