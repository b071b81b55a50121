import { createPassage, createPassageWithText } from './createPassage'
import { toSearchQuery } from './toSearchQuery'
import { hasWords, parseQuery } from './parseQuery'
import type { TextIndex } from './TextIndex'

const shownAtOnce = 20

/** All passages of a book; asked `from` one of them on, some with their words. */
export function searchBook(
  indexes: TextIndex[],
  { publicationId, text, from }: { publicationId: string; text: string; from?: number },
): object {
  const index = indexes.find((one) => one.has(publicationId))
  const query = parseQuery(text, index?.language ?? '')
  const [found] = index && hasWords(query) ? index.search(query, ({ id }) => id === publicationId) : []
  if (!index || !found) {
    return { query: { stems: [], standAloneWords: [], quotes: [] }, passages: [], totalResults: 0 }
  }
  const { book, paragraphs } = found
  const passages =
    from === undefined
      ? paragraphs.map((paragraph) => createPassage(paragraph, book, query, index))
      : paragraphs
          .slice(from, from + shownAtOnce)
          .map((paragraph) => createPassageWithText(paragraph, book, query, index))
  return { query: toSearchQuery(found, query), passages, totalResults: paragraphs.length }
}
