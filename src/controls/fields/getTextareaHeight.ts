export interface TextareaSize {
  rows: number
  rowHeight: number
  maxRows?: number
}

/** Returns the height in px of a text area that grows with its text. */
export function getTextareaHeight(textHeight: number, { rows, rowHeight, maxRows }: TextareaSize): number {
  const height = Math.max(rows * rowHeight, textHeight)
  return maxRows ? Math.min(height, maxRows * rowHeight) : height
}
