import { sumBy } from 'es-toolkit'
import { SyllabusBook } from '@/editor/syllabus/SyllabusBook'
import type { SyllabusItem } from '@/editor/syllabus/SyllabusItem'

export interface BooksSummary {
  /** In ms. */
  readingTime: number
  /** With one decimal: a long book counts for more than a short one. */
  difficulty: string
}

export function summarizeBooks(items: readonly SyllabusItem[]): BooksSummary {
  const books = items.filter((item) => item instanceof SyllabusBook)
  const rated = books.filter(({ difficulty }) => difficulty)
  const weight = sumBy(rated, ({ readingTime }) => readingTime)
  const difficulty = sumBy(rated, (book) => book.readingTime * Number(book.difficulty)) / (weight || 1)
  return { readingTime: sumBy(books, ({ readingTime }) => readingTime), difficulty: difficulty.toFixed(1) }
}
