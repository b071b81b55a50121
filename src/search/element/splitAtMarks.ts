export interface TextPiece {
  text: string
  isMarked: boolean
}

/** The text in pieces, so that it can be drawn as text with its found words marked. */
export function splitAtMarks(text: string, marks: [start: number, end: number][]): TextPiece[] {
  let shown = 0
  const pieces = marks.flatMap(([start, end]) => {
    const before = { text: text.slice(shown, start), isMarked: false }
    shown = end
    return [before, { text: text.slice(start, end), isMarked: true }]
  })
  return [...pieces, { text: text.slice(shown), isMarked: false }].filter((piece) => piece.text)
}
