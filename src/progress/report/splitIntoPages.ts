/** The position of a row in its list, in px from the top of the list. */
export interface MeasuredRow {
  /** The first row of a group starts where the heading of the group starts. */
  start: number
  end: number
  /** Height of the heading that is repeated above the row if it begins a page. 0 for the first row of a group. */
  headingHeight: number
}

export interface RowRange {
  from: number
  /** Index after the last row. */
  to: number
}

/** Puts as many whole rows on each page as fit. The free height of a page is in px, and smaller on the first page. */
export function splitIntoPages(
  rows: readonly MeasuredRow[],
  firstFreeHeight: number,
  freeHeight: number,
): RowRange[] {
  const pages: RowRange[] = []
  let from = 0
  for (let row = rows[from]; row; row = rows[from]) {
    const pageEnd = row.start - row.headingHeight + (pages.length ? freeHeight : firstFreeHeight)
    // Each page has at least one row, even if that is higher than the page.
    const overflowIndex = rows.findIndex((candidate, index) => index > from && candidate.end > pageEnd)
    const to = overflowIndex < 0 ? rows.length : overflowIndex
    pages.push({ from, to })
    from = to
  }
  return pages
}
