import { asText } from '../rest/fields'

/** The records whose text holds what was typed, in the order that was asked for. */
export function filterAndSort<Kept extends object>(
  records: Kept[],
  { sortingCategory, sortingDirection, filterText }: Record<string, unknown>,
  textsOf: (record: Kept) => string[],
): Kept[] {
  const term = asText(filterText).toLowerCase()
  const found = records.filter((record) => textsOf(record).some((text) => text.toLowerCase().includes(term)))
  const valueOf = (record: Kept): string =>
    asText((record as Record<string, unknown>)[asText(sortingCategory) || 'name'])
  const sorted = found.sort((one, other) => valueOf(one).localeCompare(valueOf(other)))
  return sortingDirection === 'desc' ? sorted.reverse() : sorted
}

export function getPage<Kept>(records: Kept[], { limit, page }: Record<string, unknown>): Kept[] {
  const length = Number(limit) || records.length
  const start = (Number(page) || 0) * length
  return records.slice(start, start + length)
}
