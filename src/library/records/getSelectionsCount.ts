import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'

const isSelection = (item: unknown): boolean =>
  typeof item === 'string'
    ? item !== '' && !item.includes('section')
    : (item as { type?: string } | null)?.type === CompilationItemTypes.SELECTION

/** The excerpts among the items of a compilation, which are ids or records. */
export const getSelectionsCount = (items: readonly unknown[] = []): number => items.filter(isSelection).length
