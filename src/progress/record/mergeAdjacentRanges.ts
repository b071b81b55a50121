import { InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

const getFirstParagraph = ({ range }: ProgressRange): number => range.startLocator._paragraphNumber
const getLastParagraph = ({ range }: ProgressRange): number => range.endLocator._paragraphNumber

/** Finds the indexes of ranges in a list by paragraph number. Searching the whole list for each range would be slow. */
class ParagraphIndex {
  private readonly indexes = new Map<number, Set<number>>()

  add(paragraph: number, rangeIndex: number): void {
    const indexes = this.indexes.get(paragraph)
    if (indexes) indexes.add(rangeIndex)
    else this.indexes.set(paragraph, new Set([rangeIndex]))
  }

  remove(paragraph: number, rangeIndex: number): void {
    this.indexes.get(paragraph)?.delete(rangeIndex)
  }

  findFirst(paragraph: number): number | undefined {
    const indexes = this.indexes.get(paragraph)
    return indexes?.size ? Math.min(...indexes) : undefined
  }
}

/** Merges a range with its neighbours, if it has any. The type and date remain those of `range`. */
function mergeWithNeighbours(
  before: ProgressRange | undefined,
  range: ProgressRange,
  after: ProgressRange | undefined,
): ProgressRange {
  if (!before && !after) return range
  const { startLocator } = (before ?? range).range
  const { endLocator } = (after ?? range).range
  return {
    range: new InTextRangeLocator(startLocator, endLocator),
    type: range.type,
    date: range.date,
    wordsCount: (before?.wordsCount ?? 0) + range.wordsCount + (after?.wordsCount ?? 0),
  }
}

/**
 * Merges ranges whose paragraphs follow each other. For example, the ranges of the paragraphs 3 and 5 become one when
 * the range of paragraph 4 is added. Two ranges in the same paragraph are not merged.
 *
 * The order of the result matters: `selectPreviousPositions` prefers ranges at the end of the list.
 */
export function mergeAdjacentRanges(ranges: readonly ProgressRange[]): ProgressRange[] {
  /** Undefined where a range was merged with another one. */
  const merged: (ProgressRange | undefined)[] = []
  const indexesByFirstParagraph = new ParagraphIndex()
  const indexesByLastParagraph = new ParagraphIndex()

  function removeAt(index: number | undefined): ProgressRange | undefined {
    if (index === undefined) return undefined
    const removed = merged[index]
    if (!removed) return undefined
    indexesByFirstParagraph.remove(getFirstParagraph(removed), index)
    indexesByLastParagraph.remove(getLastParagraph(removed), index)
    merged[index] = undefined
    return removed
  }
  function setAt(index: number, range: ProgressRange): void {
    merged[index] = range
    indexesByFirstParagraph.add(getFirstParagraph(range), index)
    indexesByLastParagraph.add(getLastParagraph(range), index)
  }

  for (const range of ranges) {
    const indexBefore = indexesByLastParagraph.findFirst(getFirstParagraph(range) - 1)
    const indexAfter = indexesByFirstParagraph.findFirst(getLastParagraph(range) + 1)
    const before = removeAt(indexBefore)
    const after = removeAt(indexAfter)
    // A range with one neighbour takes the neighbour's place in the list. All others go to the end of the list, even a
    // range that connects two neighbours.
    const connectsNeighbours = before && after
    const neighbourIndex = connectsNeighbours ? undefined : (indexBefore ?? indexAfter)
    setAt(neighbourIndex ?? merged.length, mergeWithNeighbours(before, range, after))
  }
  return merged.filter((range) => range !== undefined)
}
