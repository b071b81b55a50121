/** A list that is composed by hand; `selected` lies outside it when no item is selected. */
export interface Arrangement<Item extends { id: string }> {
  items: readonly Item[]
  selected: number
}

const findPlace = <Item extends { id: string }>({ items }: Arrangement<Item>, id: string): number =>
  items.findIndex((item) => item.id === id)

/** The selection stays with its item, whatever happens around it. */
export const arrangeItems = {
  findPlace,

  /** Right behind the selected item; the new one is selected then. */
  insert<Item extends { id: string }>({ items, selected }: Arrangement<Item>, item: Item): Arrangement<Item> {
    const place = Math.min(selected + 1, items.length)
    return { items: items.toSpliced(place, 0, item), selected: place }
  },

  /** In place of the selected item the one before it is selected; of the first item none. */
  remove<Item extends { id: string }>(list: Arrangement<Item>, id: string): Arrangement<Item> {
    const place = findPlace(list, id)
    if (place < 0) return list
    const selected = list.selected - Number(place <= list.selected)
    return { items: list.items.toSpliced(place, 1), selected }
  },

  move<Item extends { id: string }>(
    list: Arrangement<Item>,
    id: string,
    direction: 'up' | 'down',
  ): Arrangement<Item> {
    const place = findPlace(list, id)
    const target = direction === 'up' ? place - 1 : place + 1
    const [item, neighbour] = [list.items[place], list.items[target]]
    if (!item || !neighbour) return list
    const places = new Map([
      [place, target],
      [target, place],
    ])
    return {
      items: list.items.with(place, neighbour).with(target, item),
      selected: places.get(list.selected) ?? list.selected,
    }
  },
}
