import { sumBy } from 'es-toolkit'
import { SyllabusBook } from '@/editor/syllabus/SyllabusBook'
import type { SyllabusItem } from '@/editor/syllabus/SyllabusItem'

export interface BooksSummary {
  /** In ms. */
  readingTime: number
  /** The average with one decimal place, weighted by reading time. */
  difficulty: string
}

/** Returns the reading time and difficulty of the books among these items. */
export function summarizeBooks(items: readonly SyllabusItem[]): BooksSummary {
  const books = items.filter((item) => item instanceof SyllabusBook)
  const ratedBooks = books.filter(({ difficulty }) => difficulty)
  const ratedTime = sumBy(ratedBooks, ({ readingTime }) => readingTime)
  const weightedSum = sumBy(ratedBooks, (book) => book.readingTime * Number(book.difficulty))
  return {
    readingTime: sumBy(books, ({ readingTime }) => readingTime),
    difficulty: (weightedSum / (ratedTime || 1)).toFixed(1),
  }
}
