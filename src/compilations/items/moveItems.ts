import { type ExcerptOrSection, isSection } from '@/compilations/items/ExcerptOrSection'

type Items = readonly ExcerptOrSection[]

/** Swaps an item with the next (1) or previous (-1) one. Returns the same list if there is none. */
export function moveItem(items: Items, id: string, step: 1 | -1): Items {
  const index = items.findIndex((item) => item._id === id)
  const [item, neighbour] = [items[index], items[index + step]]
  return item && neighbour ? items.with(index, neighbour).with(index + step, item) : items
}

/**
 * Moves an item to the start of a section, or to the end of the list if that section is the last one. Returns the same
 * list if the item is already in that section.
 */
export function moveItemToSection(items: Items, index: number, sectionId: string): Items {
  const item = items[index]
  if (!item || items.slice(0, index + 1).findLast(isSection)?._id === sectionId) return items
  const others = items.toSpliced(index, 1)
  const sectionIndex = others.findIndex(({ _id }) => _id === sectionId)
  if (sectionIndex < 0) return items
  const isLastSection = others.findLastIndex(isSection) === sectionIndex
  return others.toSpliced(isLastSection ? others.length : sectionIndex + 1, 0, item)
}
