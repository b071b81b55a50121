import { groupBy, sumBy, union } from 'es-toolkit'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import type { BookProgressDocument, StoredProgressRange } from '@/data/documents/UserDocuments'

type DayWordCounts = BookProgressDocument['studyItemWordsCountByDates']
type RangesByParagraph = Record<string, StoredProgressRange[]>

/** Returns the number of the first paragraph: "12" for the range "12.0.7". */
const getParagraph = ({ range }: StoredProgressRange): string => range.split('.', 1)[0] ?? ''

const groupByParagraph = (ranges: readonly StoredProgressRange[]): RangesByParagraph =>
  groupBy(ranges, getParagraph)

const countWords = (ranges: readonly StoredProgressRange[]): number =>
  sumBy(ranges, ({ wordsCount }) => wordsCount || 0)

/**
 * Chooses the ranges of one device for a paragraph. Ranges that were reset are preferred, because the others would
 * bring back the old progress. Otherwise, those with more words are chosen.
 */
function chooseRanges(mine: StoredProgressRange[], other: StoredProgressRange[]): StoredProgressRange[] {
  const isReset = (ranges: StoredProgressRange[]) => ranges.some(({ ignore }) => ignore)
  if (isReset(mine) !== isReset(other)) return isReset(mine) ? mine : other
  const difference = countWords(other) - countWords(mine)
  if (difference) return difference > 0 ? other : mine
  // Both devices must choose the same ranges, and on the other device, `mine` and `other` are swapped.
  return JSON.stringify(other) > JSON.stringify(mine) ? other : mine
}

/**
 * Compares the numbers of two paragraphs. In damaged ranges, they can be invalid. Then the text decides, because both
 * devices must get the same order.
 */
const compareParagraphs = (one: string, next: string): number =>
  parseInt(one) - parseInt(next) || (one < next ? -1 : 1)

/** Merges the ranges by paragraph, so that the words of a paragraph that was read on both devices count only once. */
export function mergeProgressRanges(
  mine: readonly StoredProgressRange[],
  other: readonly StoredProgressRange[],
): StoredProgressRange[] {
  const [myParagraphs, otherParagraphs] = [groupByParagraph(mine), groupByParagraph(other)]
  const paragraphs = union(Object.keys(myParagraphs), Object.keys(otherParagraphs))
  return paragraphs.sort(compareParagraphs).flatMap((id) => {
    const [ranges, otherRanges] = [myParagraphs[id], otherParagraphs[id]]
    // Only one device has read the paragraph.
    if (!ranges || !otherRanges) return ranges ?? otherRanges ?? []
    return chooseRanges(ranges, otherRanges)
  })
}

/**
 * Counts the words per day in the paragraphs that the other device has not read. Ranges that were reset count, too,
 * because a reset does not change how much the user has read on a day.
 */
function countUnsharedWords(
  ranges: readonly StoredProgressRange[],
  otherParagraphs: RangesByParagraph,
): Record<string, number> {
  const unshared = ranges.filter((range) => !Object.hasOwn(otherParagraphs, getParagraph(range)))
  const days: Record<string, number> = {}
  for (const { date, wordsCount } of unshared) {
    const day = getReadingDayKey(date)
    days[day] = (days[day] ?? 0) + (wordsCount || 0)
  }
  return days
}

interface Progress {
  ranges: readonly StoredProgressRange[]
  days: DayWordCounts
}

/**
 * Merges the numbers of words per day. The number of each device lacks the words of paragraphs that only the other one
 * has read, so they are added to it. Paragraphs that both have read are not added, because their words would often
 * count twice. The number of a device is then too small if it has read such a paragraph on another day. Therefore, the
 * larger of the two numbers is chosen.
 *
 * For example, two devices were used on the same day. One has counted 15 words: paragraph 1 (10 words) and paragraph 3
 * (5 words). The other has counted 25 words: paragraph 2 (20 words) and also paragraph 3. Paragraph 2 is added to the
 * first number, and paragraph 1 to the second. Both are then 35.
 */
export function mergeDayWordCounts(mine: Progress, other: Progress): DayWordCounts {
  const onlyOther = countUnsharedWords(other.ranges, groupByParagraph(mine.ranges))
  const onlyMine = countUnsharedWords(mine.ranges, groupByParagraph(other.ranges))
  const days = union(Object.keys(mine.days), Object.keys(other.days)).sort()
  return Object.fromEntries(
    days.map((day) => {
      const myTotal = (mine.days[day]?.wordsCount ?? 0) + (onlyOther[day] ?? 0)
      const otherTotal = (other.days[day]?.wordsCount ?? 0) + (onlyMine[day] ?? 0)
      return [day, { wordsCount: Math.max(myTotal, otherTotal) }]
    }),
  )
}
