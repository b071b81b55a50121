export interface GrowingRows {
  rows: number
  rowHeight: number
  maxRows?: number
}

/** The height in pixels of a growing text area whose text needs `needed`. */
export function textareaHeight(needed: number, { rows, rowHeight, maxRows }: GrowingRows): number {
  const height = Math.max(rows * rowHeight, needed)
  return maxRows ? Math.min(height, maxRows * rowHeight) : height
}
