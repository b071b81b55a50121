import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'

const isExcerpt = (item: unknown): boolean =>
  typeof item === 'string'
    ? item !== '' && !item.includes('section')
    : (item as { type?: string } | null)?.type === CompilationItemTypes.SELECTION

/** Counts the excerpts in a compilation. Its items are ids or records, and can also be sections. */
export const getSelectionsCount = (items: readonly unknown[] = []): number => items.filter(isExcerpt).length
