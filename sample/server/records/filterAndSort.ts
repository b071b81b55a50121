import { asText } from '../rest/fields'

/** Returns the records that contain the search text in one of their searched texts, sorted by the requested field. */
export function filterAndSort<Item extends object>(
  records: Item[],
  { sortingCategory, sortingDirection, filterText }: Record<string, unknown>,
  getSearchedTexts: (record: Item) => string[],
): Item[] {
  const searchText = asText(filterText).toLowerCase()
  const matching = records.filter((record) =>
    getSearchedTexts(record).some((text) => text.toLowerCase().includes(searchText)),
  )
  const getSortValue = (record: Item): string =>
    asText((record as Record<string, unknown>)[asText(sortingCategory) || 'name'])
  const sorted = matching.sort((a, b) => getSortValue(a).localeCompare(getSortValue(b)))
  return sortingDirection === 'desc' ? sorted.reverse() : sorted
}

/** Returns one page of the records. Without a limit, there is only one page with all of them. */
export function paginate<Item>(records: Item[], { limit, page }: Record<string, unknown>): Item[] {
  const pageSize = Number(limit) || records.length
  const start = (Number(page) || 0) * pageSize
  return records.slice(start, start + pageSize)
}
