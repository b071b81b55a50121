import type { BookMeta } from '@/library/records/PublicationMeta'
import type { ExtraContentFields, ParagraphProgressFields } from '@/progress/record/ParagraphProgressFields'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'

type BookContents = Pick<Partial<BookMeta>, 'toc' | 'wordsCount'>

/** Returns a percentage with two decimals, at most 100. */
const toPercent = (words: number, totalWords: number): number =>
  Math.min(Math.round((words / totalWords) * 10_000) / 100, 100)

/** Returns for each paragraph its chapter and how much of the book comes before it. */
export function createParagraphFields(
  paragraphs: Readonly<Record<string, ParagraphItem>>,
  { toc = [], wordsCount = 0 }: BookContents,
): ExtraContentFields {
  // A single entry in the table of contents names the whole book. Its paragraph then does not begin a chapter.
  const chapterNames = new Map(toc.length > 1 ? toc.map(({ id, text }) => [id, text]) : [])
  let chapterName = (toc.length === 1 && toc[0]?.text) || ''
  let wordsBefore = 0
  const fields: Record<string, ParagraphProgressFields> = {}
  for (const [id, paragraph] of Object.entries(paragraphs)) {
    chapterName = chapterNames.get(id) ?? chapterName
    const words = paragraph.words || 0
    const isEndOfBook = wordsBefore + words === wordsCount
    fields[id] = {
      ...paragraph,
      chapterName,
      isChapter: chapterNames.has(id),
      position: isEndOfBook || !wordsCount ? 100 : toPercent(wordsBefore, wordsCount),
    }
    wordsBefore += words
  }
  // Frozen, so that Vue does not make these thousands of objects reactive, which would slow down every access.
  return Object.freeze(fields)
}
