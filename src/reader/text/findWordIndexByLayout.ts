import type { TextSegment } from '@/reader/text/textSegments'

/**
 * How far a rectangle or word is from a point, in px. `x` is negative to the left of the point, `y` is negative above
 * it.
 */
interface Distance {
  x: number
  y: number
}

/** Returns the rectangles of the rendered text. Throws if the segment is not rendered, for example in a hidden tab. */
function getRectangles({ textNode, start, end }: TextSegment): DOMRect[] {
  const range = document.createRange()
  range.setStart(textNode, start)
  range.setEnd(textNode, end)
  const rectangles = [...range.getClientRects()]
  if (!rectangles.length) {
    throw new Error(`domLocator [${textNode.data}] with offsets ${start}:${end} ended up being invisible`)
  }
  return rectangles.filter(({ height }) => height > 0)
}

/**
 * Returns the distance of an interval from a number. It is 0 inside the interval, and negative if the interval is
 * lower.
 */
function getDistance(low: number, high: number, point: number): number {
  if (high < point) return high - point
  return low > point ? low - point : 0
}

/**
 * Returns the horizontal distance of a word that consists of two rectangles. It is the distance of the nearer
 * rectangle, or 0 if the point is between them: 2 and 5 become 2, but -2 and 5 become 0.
 */
function mergeHorizontalDistances(a: number, b: number): number {
  const areBothLeft = a < 0 && b < 0
  const areBothRight = a > 0 && b > 0
  if (areBothLeft) return Math.max(a, b)
  return areBothRight ? Math.min(a, b) : 0
}

/**
 * Returns the vertical distance of a word that consists of two rectangles. It is the distance of the nearest rectangle
 * below the point or, if there is none, of the nearest one above it: -20 and 10 become 10, and -20 and 0 become -20. It
 * is 0 only if both rectangles are on the line of the point.
 */
function mergeVerticalDistances(a: number, b: number): number {
  const areBothAbove = a < 0 && b < 0
  const areBothBelow = a > 0 && b > 0
  if (areBothAbove) return Math.max(a, b)
  if (areBothBelow) return Math.min(a, b)
  const isOneBelow = a > 0 || b > 0
  return isOneBelow ? Math.max(a, b) : Math.min(a, b)
}

const isAtPoint = ({ x, y }: Distance): boolean => x === 0 && y === 0

/**
 * Returns the distance of a word from a point, or undefined if the word has no height. A word has several rectangles if
 * it contains a line break or markup.
 */
function getWordDistance(word: TextSegment[], x: number, y: number): Distance | undefined {
  let merged: Distance | undefined
  for (const { left, right, top, bottom } of word.flatMap(getRectangles)) {
    const distance = { x: getDistance(left, right, x), y: getDistance(top, bottom, y) }
    if (isAtPoint(distance)) return distance
    merged = merged
      ? { x: mergeHorizontalDistances(merged.x, distance.x), y: mergeVerticalDistances(merged.y, distance.y) }
      : distance
    if (isAtPoint(merged)) return merged
  }
  return merged
}

/**
 * Returns the index of the word at a point. For a point between two words, returns the index of the second one; for a
 * point after the last word, returns the number of words. Also works for lines with text in both directions.
 */
export function findWordIndexByLayout(words: TextSegment[][], x: number, y: number): number {
  /** The last word that is not below the line of the point. */
  let lastIndex = -1
  /** The words on the line of the point. `firstX` and `lastX` are the distances of the first and the last one. */
  let line: { firstIndex: number; firstX: number; lastX: number } | undefined
  let indexAfterGap: number | undefined
  for (const [index, word] of words.entries()) {
    const distance = getWordDistance(word, x, y)
    if (!distance) continue
    const isBelowLine = distance.y > 0
    if (isBelowLine) break
    lastIndex = index
    const isAboveLine = distance.y < 0
    if (isAboveLine) continue
    if (distance.x === 0) return index
    line ??= { firstIndex: index, firstX: distance.x, lastX: distance.x }
    const isPointInGap = distance.x > 0 !== line.lastX > 0
    if (isPointInGap) {
      // In a line with text in both directions, the point can be between two successive words twice. For example, the
      // words 1 to 5 appear as "1 2 5 4 3" if the last three are Arabic. A point between 5 and 4 is first between the
      // words 2 and 3, where only the direction changes, and then between 4 and 5. The second gap is the right one.
      const isSecondGap = indexAfterGap !== undefined
      indexAfterGap = index
      if (isSecondGap) break
    }
    line.lastX = distance.x
  }
  if (indexAfterGap !== undefined) return indexAfterGap
  if (!line) return lastIndex + 1
  // The whole line is on one side of the point. Which end of the line is nearer depends on the writing direction.
  const { firstIndex, firstX, lastX } = line
  const isSingleWord = firstIndex === lastIndex
  const isAfterLine = isSingleWord ? lastX < 0 : Math.abs(lastX) < Math.abs(firstX)
  return isAfterLine ? lastIndex + 1 : firstIndex
}
