import { sortBy } from 'es-toolkit'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import {
  areFarApart,
  fillShortParagraphGaps,
  selectPreviousPositions,
} from '@/progress/record/previousPositions'
import type { InTextLocator } from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

/** Returns whether a range was read silently, ends in the paragraph of `position`, and starts before `position`. */
const isOlderReadingOf = ({ ignore, type, range }: ProgressRange, position: InTextLocator): boolean =>
  !ignore &&
  type === 'reading' &&
  !range.startLocator.follows(position) &&
  range.endLocator.equalsByBasis(position)

/**
 * The ranges of one book that the user has read or heard. A long book has thousands of ranges, and `isParagraphRead` is
 * called for every spoken word. Therefore the ranges are grouped by the paragraph in which they start.
 */
export class ReadRanges {
  private readonly rangesByParaId = new Map<string, ProgressRange[]>()
  private rangesCount = 0
  /** The range with the earliest date, without those from before a reset. */
  private oldestRange?: ProgressRange
  /** Cache of `getPreviousPositions`. */
  private previousPositions?: ProgressRange[]
  /**
   * The last added range that is far from `oldestRange`. Only such ranges change the result of `getPreviousPositions`.
   */
  private lastFarRange?: ProgressRange

  get count(): number {
    return this.rangesCount
  }

  isParagraphRead(paraId: string): boolean {
    return this.rangesByParaId.get(paraId)?.some(({ ignore }) => !ignore) ?? false
  }

  /** Returns all ranges in book order, including those from before a reset. */
  listAll(): ProgressRange[] {
    const paragraphs = sortBy(
      [...this.rangesByParaId.values()],
      [([first]) => first?.range.startLocator._paragraphNumber],
    )
    return paragraphs.flat()
  }

  /** Returns the ranges that count as read, in book order. */
  listRead(): ProgressRange[] {
    return this.listAll().filter(({ ignore }) => !ignore)
  }

  replaceAll(ranges: readonly ProgressRange[]): void {
    this.rangesByParaId.clear()
    this.oldestRange = undefined
    for (const range of ranges) {
      const { prefixedParagraphId } = range.range.startLocator
      const paragraphRanges = this.rangesByParaId.get(prefixedParagraphId)
      if (paragraphRanges) paragraphRanges.push(range)
      else this.rangesByParaId.set(prefixedParagraphId, [range])
      if (!range.ignore && (!this.oldestRange || range.date < this.oldestRange.date)) this.oldestRange = range
    }
    this.rangesCount = ranges.length
    this.previousPositions = undefined
    this.lastFarRange = undefined
  }

  /**
   * Adds a range that ends at `position`. If there is a range of the same paragraph that was read silently, the new
   * range replaces it.
   */
  add(added: ProgressRange, position: InTextLocator, paragraphs: ExtraContentFields): void {
    const replacedRange = this.addOrReplace(added, position)
    const isOldestReplaced = replacedRange && replacedRange === this.oldestRange
    if (isOldestReplaced) this.oldestRange = sortBy(this.listRead(), ['date'])[0]
    this.oldestRange ??= added
    if (areFarApart(paragraphs, added, this.oldestRange)) {
      this.lastFarRange = added
      this.previousPositions = undefined
    }
  }

  /** Returns up to two earlier reading positions, as chosen by `selectPreviousPositions`. */
  getPreviousPositions(paragraphs: ExtraContentFields): ProgressRange[] {
    this.previousPositions ??= this.findPreviousPositions(paragraphs)
    return this.previousPositions
  }

  /** Returns the range that was replaced, if there was one. */
  private addOrReplace(added: ProgressRange, position: InTextLocator): ProgressRange | undefined {
    const { prefixedParagraphId: paraId } = added.range.startLocator
    const paragraphRanges = this.rangesByParaId.get(paraId) ?? []
    const replacedIndex = paragraphRanges.findIndex((range) => isOlderReadingOf(range, position))
    const replacedRange = paragraphRanges[replacedIndex]
    if (replacedRange) {
      this.rangesByParaId.set(paraId, paragraphRanges.with(replacedIndex, added))
    } else {
      this.rangesByParaId.set(paraId, [...paragraphRanges, added])
      this.rangesCount += 1
    }
    return replacedRange
  }

  private findPreviousPositions(paragraphs: ExtraContentFields): ProgressRange[] {
    const ranges = this.listRead()
    const { lastFarRange } = this
    // Ranges that were added after `lastFarRange` do not change the result, so they are left out. Gaps are not filled
    // then: the ranges in the gaps get the current date, so one of them would count as the newest position.
    const relevantRanges = lastFarRange
      ? ranges.filter(({ date }) => date <= lastFarRange.date)
      : fillShortParagraphGaps(ranges, paragraphs)
    return selectPreviousPositions(paragraphs, sortBy(relevantRanges, ['date']))
  }
}
