/** A day begins at 04:00, as in `getReadingDay`. */
const DAY_START_MS = 4 * 60 * 60 * 1000

/** Returns the key in `studyItemWordsCountByDates` for the day of this time, in the form "YY.MM.DD". */
export function getReadingDayKey(time: number | string): string {
  const day = new Date(new Date(time).getTime() - DAY_START_MS)
  return [day.getFullYear() % 100, day.getMonth() + 1, day.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('.')
}
