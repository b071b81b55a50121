import { groupBy, maxBy, sumBy, union } from 'es-toolkit'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import type { BookProgressDocument, StoredProgressRange } from '@/data/documents/UserDocuments'

type DayWords = BookProgressDocument['studyItemWordsCountByDates']
type Paragraphs = Record<string, StoredProgressRange[]>

const getParagraph = ({ range }: StoredProgressRange): string => range.split('.', 1)[0] ?? ''

const byParagraph = (ranges: readonly StoredProgressRange[]): Paragraphs => groupBy(ranges, getParagraph)

const countWords = (ranges: readonly StoredProgressRange[]): number =>
  sumBy(ranges, ({ wordsCount }) => wordsCount || 0)

/** What was reset stays so; else who has read more of a paragraph is right. */
function chooseSide(mine: StoredProgressRange[], other: StoredProgressRange[]): StoredProgressRange[] {
  const isReset = (ranges: StoredProgressRange[]) => ranges.some(({ ignore }) => ignore)
  if (isReset(mine) !== isReset(other)) return isReset(mine) ? mine : other
  const difference = countWords(other) - countWords(mine)
  // Both devices have to choose the same side.
  return (difference || (JSON.stringify(other) > JSON.stringify(mine) ? 1 : 0)) > 0 ? other : mine
}

/** A paragraph that both devices have read counts once. */
export function mergeProgressRanges(
  mine: readonly StoredProgressRange[],
  other: readonly StoredProgressRange[],
): StoredProgressRange[] {
  const [own, theirs] = [byParagraph(mine), byParagraph(other)]
  const paragraphs = union(Object.keys(own), Object.keys(theirs))
  return paragraphs
    .sort((one, next) => parseInt(one) - parseInt(next) || (one < next ? -1 : 1))
    .flatMap((id) => chooseSide(own[id] ?? theirs[id] ?? [], theirs[id] ?? own[id] ?? []))
}

/** By day, the words in paragraphs that the other side does not know. */
function countUnknown(ranges: readonly StoredProgressRange[], other: Paragraphs): Record<string, number> {
  const unknown = ranges.filter((range) => !Object.hasOwn(other, getParagraph(range)))
  const days: Record<string, number> = {}
  for (const { date, wordsCount } of unknown) {
    const day = getReadingDayKey(date)
    days[day] = (days[day] ?? 0) + (wordsCount || 0)
  }
  return days
}

interface Side {
  ranges: readonly StoredProgressRange[]
  days: DayWords
}

/** What one side counted on a day, and what only the other one has read then. */
export function mergeDayWordCounts(mine: Side, other: Side): DayWords {
  const onlyThere = countUnknown(other.ranges, byParagraph(mine.ranges))
  const onlyHere = countUnknown(mine.ranges, byParagraph(other.ranges))
  const days = union(Object.keys(mine.days), Object.keys(other.days)).sort()
  return Object.fromEntries(
    days.map((day) => {
      const sums = [
        (mine.days[day]?.wordsCount ?? 0) + (onlyThere[day] ?? 0),
        (other.days[day]?.wordsCount ?? 0) + (onlyHere[day] ?? 0),
      ]
      return [day, { wordsCount: maxBy(sums, Number) ?? 0 }]
    }),
  )
}
