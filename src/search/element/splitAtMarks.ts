export interface TextPiece {
  text: string
  isMarked: boolean
}

/** Splits a text into marked and unmarked pieces, so that it can be shown without building markup from it. */
export function splitAtMarks(text: string, marks: [start: number, end: number][]): TextPiece[] {
  const pieces: TextPiece[] = []
  let position = 0
  for (const [start, end] of marks) {
    pieces.push({ text: text.slice(position, start), isMarked: false })
    pieces.push({ text: text.slice(start, end), isMarked: true })
    position = end
  }
  pieces.push({ text: text.slice(position), isMarked: false })
  return pieces.filter((piece) => piece.text)
}
