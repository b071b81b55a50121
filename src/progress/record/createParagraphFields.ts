import type { BookMeta } from '@/library/records/PublicationMeta'
import type { ExtraContentFields, ParagraphProgressFields } from '@/progress/record/ParagraphProgressFields'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'

type Contents = Pick<Partial<BookMeta>, 'toc' | 'wordsCount'>

const toPercent = (words: number, ofWords: number): number =>
  Math.min(Math.round((words / ofWords) * 10_000) / 100, 100)

/** The chapter of each paragraph, and how much of the book comes before it. */
export function createParagraphFields(
  paragraphs: Readonly<Record<string, ParagraphItem>>,
  { toc = [], wordsCount = 0 }: Contents,
): ExtraContentFields {
  const chapters = new Map(toc.length > 1 ? toc.map(({ id, text }) => [id, text]) : [])
  let chapterName = (toc.length === 1 && toc[0]?.text) || ''
  let wordsBefore = 0
  const fields: Record<string, ParagraphProgressFields> = {}
  for (const [id, paragraph] of Object.entries(paragraphs)) {
    chapterName = chapters.get(id) ?? chapterName
    const words = paragraph.words || 0
    const isEnd = wordsBefore + words === wordsCount
    fields[id] = {
      ...paragraph,
      chapterName,
      isChapter: chapters.has(id),
      position: isEnd || !wordsCount ? 100 : toPercent(wordsBefore, wordsCount),
    }
    wordsBefore += words
  }
  // The store keeps it as it is: some thousand records would slow down everything that reads them.
  return Object.freeze(fields)
}
