export interface TextareaSize {
  rows: number
  rowHeight: number
  maxRows?: number
}

/** The height in pixels of a growing text area whose text needs `needed`. */
export function getTextareaHeight(needed: number, { rows, rowHeight, maxRows }: TextareaSize): number {
  const height = Math.max(rows * rowHeight, needed)
  return maxRows ? Math.min(height, maxRows * rowHeight) : height
}
