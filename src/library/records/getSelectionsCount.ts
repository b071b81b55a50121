import { CompilationItemTypes } from '@/core/constants/materials/CompilationItemTypes'

/** The id of a section contains the word "section". */
const isExcerpt = (item: unknown): boolean =>
  typeof item === 'string'
    ? item !== '' && !item.includes('section')
    : (item as { type?: string } | null)?.type === CompilationItemTypes.SELECTION

/** Counts the excerpts in a compilation, but not its sections. The items can be ids or records. */
export const getSelectionsCount = (items: readonly unknown[] = []): number => items.filter(isExcerpt).length
