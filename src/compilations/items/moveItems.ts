import { type CompilationEntry, isSection } from '@/compilations/items/CompilationEntry'

type Items = readonly CompilationEntry[]

/** Changes places with its neighbour on that side; at the end of the list nothing changes. */
export function moveItem(items: Items, id: string, step: 1 | -1): Items {
  const position = items.findIndex((item) => item._id === id)
  const [item, neighbour] = [items[position], items[position + step]]
  return item && neighbour ? items.with(position, neighbour).with(position + step, item) : items
}

/** Puts an item under a heading, right behind it; under the last heading it goes to the end. */
export function moveItemToSection(items: Items, position: number, sectionId: string): Items {
  const item = items[position]
  if (!item || items.slice(0, position + 1).findLast(isSection)?._id === sectionId) return items
  const others = items.toSpliced(position, 1)
  const target = others.findIndex(({ _id }) => _id === sectionId)
  if (target < 0) return items
  const isLastSection = others.findLastIndex(isSection) === target
  return others.toSpliced(isLastSection ? others.length : target + 1, 0, item)
}
