/** Positions relative to a paragraph, `to` not included. */
export interface DirectionRange {
  from: number
  to: number
}

/** Asks for what lies around a paragraph: its text or its word times. */
export interface ContentRequest {
  bookId: string
  /** "para_<n>", or the text form of a locator. */
  paraId: string
  directionRange: DirectionRange
}

type Builder = (bookId: string, paraId: string, count: number, inclusive: boolean) => ContentRequest

const build =
  (inclusiveRange: (count: number) => DirectionRange, shift: number): Builder =>
  (bookId, paraId, count, inclusive) => {
    const { from, to } = inclusiveRange(count)
    const moved = inclusive ? 0 : shift
    return { bookId, paraId, directionRange: { from: from + moved, to: to + moved } }
  }

export const ContentRequestFactory = {
  topBottomContentRequest: build((count) => ({ from: -count, to: count }), -1),
  topContentRequest: build((count) => ({ from: -count, to: 0 }), -1),
  bottomContentRequest: build((count) => ({ from: 0, to: count }), 1),
}
