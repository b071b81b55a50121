import { InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

const getFirstParagraph = ({ range }: ProgressRange): number => range.startLocator._paragraphNumber
const getLastParagraph = ({ range }: ProgressRange): number => range.endLocator._paragraphNumber

/** Finds the list indexes of ranges by paragraph number, which is faster than searching the list for each range. */
class ParagraphIndex {
  private readonly indexes = new Map<number, Set<number>>()

  add(paragraph: number, index: number): void {
    const indexes = this.indexes.get(paragraph)
    if (indexes) indexes.add(index)
    else this.indexes.set(paragraph, new Set([index]))
  }

  remove(paragraph: number, index: number): void {
    this.indexes.get(paragraph)?.delete(index)
  }

  findFirst(paragraph: number): number | undefined {
    const indexes = this.indexes.get(paragraph)
    return indexes?.size ? Math.min(...indexes) : undefined
  }
}

/** Creates the range from the start of `first` to the end of `last`. Its type and date are those of the added range. */
function createMergedRange(
  first: ProgressRange,
  last: ProgressRange,
  { type, date }: ProgressRange,
  wordsCount: number,
) {
  const range = new InTextRangeLocator(first.range.startLocator, last.range.endLocator)
  return { range, type, date, wordsCount }
}

/** Merges ranges whose paragraphs follow each other. Two ranges in the same paragraph are not merged. */
export function mergeAdjacentRanges(ranges: readonly ProgressRange[]): ProgressRange[] {
  const merged: (ProgressRange | undefined)[] = []
  const starts = new ParagraphIndex()
  const ends = new ParagraphIndex()

  function removeAt(index: number | undefined): ProgressRange | undefined {
    const removed = index === undefined ? undefined : merged[index]
    if (!removed || index === undefined) return undefined
    starts.remove(getFirstParagraph(removed), index)
    ends.remove(getLastParagraph(removed), index)
    merged[index] = undefined
    return removed
  }
  function setAt(range: ProgressRange, index = merged.length): void {
    merged[index] = range
    starts.add(getFirstParagraph(range), index)
    ends.add(getLastParagraph(range), index)
  }

  for (const range of ranges) {
    const indexBefore = ends.findFirst(getFirstParagraph(range) - 1)
    const indexAfter = starts.findFirst(getLastParagraph(range) + 1)
    const before = removeAt(indexBefore)
    const after = removeAt(indexAfter)
    const wordsCount = (before?.wordsCount ?? 0) + range.wordsCount + (after?.wordsCount ?? 0)
    const added =
      before || after ? createMergedRange(before ?? range, after ?? range, range, wordsCount) : range
    // A range that connects two others goes to the end of the list.
    setAt(added, before && after ? undefined : (indexBefore ?? indexAfter))
  }
  return merged.filter((range) => range !== undefined)
}
