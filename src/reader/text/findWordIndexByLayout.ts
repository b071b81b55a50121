import type { TextSegment } from '@/reader/text/textSegments'

/** How far something lies from a point: negative when left of it or above it. */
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

const distanceOf = (low: number, high: number, point: number): number =>
  high < point ? high - point : low > point ? low - point : 0

function closerColumn(a: number, b: number): number {
  if (a < 0 && b < 0) return Math.max(a, b)
  return a > 0 && b > 0 ? Math.min(a, b) : 0
}

function closerLine(a: number, b: number): number {
  if (b === 0) return a
  if (b > 0) return a > 0 ? Math.min(a, b) : b
  return a === 0 ? b : Math.max(a, b)
}

/** A word may have several rectangles: at a line break, and where markup divides it. */
function getWordDistance(word: TextSegment[], x: number, y: number): Distance | undefined {
  let combined: Distance | undefined
  for (const { left, right, top, bottom } of word.flatMap(getRectangles)) {
    const distance = { x: distanceOf(left, right, x), y: distanceOf(top, bottom, y) }
    if (distance.x === 0 && distance.y === 0) return distance
    combined = combined
      ? { x: closerColumn(combined.x, distance.x), y: closerLine(combined.y, distance.y) }
      : distance
    if (combined.x === 0 && combined.y === 0 && distance.y === 0) return combined
  }
  return combined
}

/**
 * Index of the word at a point, or of the word after the gap in which the point lies; the number of words
 * when the point lies behind the last one. Lines may run in either direction, and in both.
 */
export function findWordIndexByLayout(words: TextSegment[][], x: number, y: number): number {
  let last = -1
  let onLine: { first: number; firstX: number; lastX: number } | undefined
  let gap: number | undefined
  for (const [index, word] of words.entries()) {
    const distance = getWordDistance(word, x, y)
    if (!distance) continue
    if (distance.y > 0) break
    last = index
    if (distance.y < 0) continue
    if (distance.x === 0) return index
    onLine ??= { first: index, firstX: distance.x, lastX: distance.x }
    if (distance.x > 0 !== onLine.lastX > 0) {
      const isSecond = gap !== undefined
      gap = index
      if (isSecond) break
    }
    onLine.lastX = distance.x
  }
  if (gap !== undefined) return gap
  if (!onLine) return last + 1
  const { first, firstX, lastX } = onLine
  const liesBehind = Math.abs(lastX) < Math.abs(firstX) || (first === last && lastX < 0)
  return liesBehind ? last + 1 : first
}
