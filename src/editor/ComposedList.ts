/** A list that an editor composes, and the index of the selected item. */
export interface ComposedList<Item extends { id: string }> {
  items: readonly Item[]
  /** The list may have no item with this index, for example -1. Then no item is selected. */
  selectedIndex: number
}

export const findItemIndex = <Item extends { id: string }>(
  { items }: ComposedList<Item>,
  id: string,
): number => items.findIndex((item) => item.id === id)

/** Inserts an item after the selected one, and selects it. */
export function insertItem<Item extends { id: string }>(
  { items, selectedIndex }: ComposedList<Item>,
  item: Item,
): ComposedList<Item> {
  const index = Math.min(selectedIndex + 1, items.length)
  return { items: items.toSpliced(index, 0, item), selectedIndex: index }
}

/** Removes an item. If it was selected, selects the item before it, or none if it was the first. */
export function removeItem<Item extends { id: string }>(
  list: ComposedList<Item>,
  id: string,
): ComposedList<Item> {
  const index = findItemIndex(list, id)
  if (index < 0) return list
  const selectedIndex = index <= list.selectedIndex ? list.selectedIndex - 1 : list.selectedIndex
  return { items: list.items.toSpliced(index, 1), selectedIndex }
}

/** Swaps an item with the one before or after it. The selected item stays selected. */
export function moveItem<Item extends { id: string }>(
  list: ComposedList<Item>,
  id: string,
  direction: 'up' | 'down',
): ComposedList<Item> {
  const index = findItemIndex(list, id)
  const newIndex = direction === 'up' ? index - 1 : index + 1
  const [item, neighbour] = [list.items[index], list.items[newIndex]]
  if (!item || !neighbour) return list
  let { selectedIndex } = list
  if (selectedIndex === index) selectedIndex = newIndex
  else if (selectedIndex === newIndex) selectedIndex = index
  return { items: list.items.with(index, neighbour).with(newIndex, item), selectedIndex }
}
