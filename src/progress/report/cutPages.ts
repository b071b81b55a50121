/** A row of the list, in pixels from the list's top. */
export interface MeasuredRow {
  /** With all that stands above the row alone. */
  start: number
  end: number
  /** Stands above the row again where it opens a page. */
  heading: number
}

export interface RowRange {
  from: number
  /** Not included. */
  to: number
}

/** As many whole rows on each page as there is room for. */
export function cutPages(rows: readonly MeasuredRow[], firstRoom: number, room: number): RowRange[] {
  const pages: RowRange[] = []
  let from = 0
  for (let row = rows[from]; row; row = rows[from]) {
    const end = row.start - row.heading + (pages.length ? room : firstRoom)
    const next = rows.findIndex((candidate, index) => index > from && candidate.end > end)
    const to = next < 0 ? rows.length : next
    pages.push({ from, to })
    from = to
  }
  return pages
}
