const DAY_START = 4 * 60 * 60 * 1000

/** The key of a day in the words that were read of a book: "YY.MM.DD" of a day that begins at 04:00. */
export function getReadingDayKey(time: number | string): string {
  const day = new Date(new Date(time).getTime() - DAY_START)
  return [day.getFullYear() % 100, day.getMonth() + 1, day.getDate()]
    .map((part) => String(part).padStart(2, '0'))
    .join('.')
}
