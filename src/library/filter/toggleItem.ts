/** Returns the list without the item if it contains it, or else with the item at the end. */
export const toggleItem = <Item>(list: readonly Item[], item: Item): Item[] =>
  list.includes(item) ? list.filter((other) => other !== item) : [...list, item]
