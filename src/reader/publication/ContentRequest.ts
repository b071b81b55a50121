/**
 * Positions relative to a paragraph: 0 is the paragraph itself, -1 the one before it. The paragraph at `to` is excluded
 * from requests for text, but included in requests for word times.
 */
export interface DirectionRange {
  from: number
  to: number
}

/** A request to load the text or the word times of the paragraphs around a position. */
export interface ContentRequest {
  bookId: string
  /** An id such as "para_12". In requests for text, it can also be a serialized locator. */
  paraId: string
  directionRange: DirectionRange
}

type CreateRequest = (bookId: string, paraId: string, count: number, inclusive: boolean) => ContentRequest

/** Returns a function that creates requests. If `inclusive` is false, `shift` is added to both ends of the range. */
const defineRequest =
  (getInclusiveRange: (count: number) => DirectionRange, shift: number): CreateRequest =>
  (bookId, paraId, count, inclusive) => {
    const { from, to } = getInclusiveRange(count)
    const usedShift = inclusive ? 0 : shift
    return { bookId, paraId, directionRange: { from: from + usedShift, to: to + usedShift } }
  }

/** Creates requests for `count` paragraphs before a paragraph (top), after it (bottom), or on both sides. */
export const ContentRequestFactory = {
  /** Here, `inclusive` only decides whether the range begins and ends one paragraph earlier. */
  topBottomContentRequest: defineRequest((count) => ({ from: -count, to: count }), -1),
  topContentRequest: defineRequest((count) => ({ from: -count, to: 0 }), -1),
  bottomContentRequest: defineRequest((count) => ({ from: 0, to: count }), 1),
}
