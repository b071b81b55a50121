import { compareValues, sortByKey } from '@/library/catalogue/sortByKey'

/** Sorts in place, the last changed first. */
export const sortCompilations = <Compilation extends { modifiedAt?: number; title?: string }>(
  compilations: Compilation[],
): Compilation[] =>
  sortByKey(compilations, {
    keyOf: ({ modifiedAt }) => modifiedAt || 5,
    compareTies: (first, second) => compareValues(first.title ?? '', second.title ?? ''),
    descending: true,
  })
