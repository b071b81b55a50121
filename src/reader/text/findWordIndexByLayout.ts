import type { TextSegment } from '@/reader/text/textSegments'

/**
 * How far a rectangle or word is from a point, in px. `x` is negative to the left of the point, `y` is negative above
 * it.
 */
interface Distance {
  x: number
  y: number
}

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
const getDistance = (low: number, high: number, point: number): number =>
  high < point ? high - point : low > point ? low - point : 0

/**
 * Merges the distances of two rectangles. Returns the shorter one, or 0 if the rectangles are on both sides of the
 * point.
 */
function mergeDistancesX(a: number, b: number): number {
  if (a < 0 && b < 0) return Math.max(a, b)
  return a > 0 && b > 0 ? Math.min(a, b) : 0
}

/**
 * Merges the distances of two rectangles. Returns 0 only if both are on the line of the point. Otherwise returns the
 * distance of the nearest rectangle below the point or, if there is none, of the nearest one above it.
 */
function mergeDistancesY(a: number, b: number): number {
  if (b === 0) return a
  if (b > 0) return a > 0 ? Math.min(a, b) : b
  return a === 0 ? b : Math.max(a, b)
}

/** Returns the distance of a word from a point. A word has several rectangles if it contains a line break or markup. */
function getWordDistance(word: TextSegment[], x: number, y: number): Distance | undefined {
  let merged: Distance | undefined
  for (const { left, right, top, bottom } of word.flatMap(getRectangles)) {
    const distance = { x: getDistance(left, right, x), y: getDistance(top, bottom, y) }
    if (distance.x === 0 && distance.y === 0) return distance
    merged = merged
      ? { x: mergeDistancesX(merged.x, distance.x), y: mergeDistancesY(merged.y, distance.y) }
      : distance
    if (merged.x === 0 && merged.y === 0 && distance.y === 0) return merged
  }
  return merged
}

/**
 * Returns the index of the word at a point. For a point between two words, returns the index of the second one; for a
 * point after the last word, returns the number of words. Also works for lines with text in both directions.
 */
export function findWordIndexByLayout(words: TextSegment[][], x: number, y: number): number {
  let lastIndex = -1
  /** The words on the line of the point. `firstX` and `lastX` are the distances of the first and the last one. */
  let line: { firstIndex: number; firstX: number; lastX: number } | undefined
  let indexAfterGap: number | undefined
  for (const [index, word] of words.entries()) {
    const distance = getWordDistance(word, x, y)
    if (!distance) continue
    if (distance.y > 0) break
    lastIndex = index
    if (distance.y < 0) continue
    if (distance.x === 0) return index
    line ??= { firstIndex: index, firstX: distance.x, lastX: distance.x }
    // The point is between this word and the one before. With text in both directions, that can be true twice in a
    // line. Then the second gap counts.
    if (distance.x > 0 !== line.lastX > 0) {
      const isSecondGap = indexAfterGap !== undefined
      indexAfterGap = index
      if (isSecondGap) break
    }
    line.lastX = distance.x
  }
  if (indexAfterGap !== undefined) return indexAfterGap
  if (!line) return lastIndex + 1
  const { firstIndex, firstX, lastX } = line
  const isAfterLine = Math.abs(lastX) < Math.abs(firstX) || (firstIndex === lastIndex && lastX < 0)
  return isAfterLine ? lastIndex + 1 : firstIndex
}
