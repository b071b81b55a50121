import { createPassage, createPassageWithText } from './createPassage'
import { hasWords, parseQuery } from './parseQuery'
import type { TextIndex } from './TextIndex'
import { toSearchQuery } from './toSearchQuery'

const passagesPerPage = 20

/**
 * Searches a book. Without `from`, returns all matching passages, but not their text. Otherwise, returns one page of
 * passages with their text, starting at the index `from`.
 */
export function searchBook(
  indexes: TextIndex[],
  { publicationId, text, from }: { publicationId: string; text: string; from?: number },
): object {
  const index = indexes.find((candidate) => candidate.hasBook(publicationId))
  const query = parseQuery(text, index?.language ?? '')
  const [matches] = index && hasWords(query) ? index.search(query, ({ id }) => id === publicationId) : []
  if (!index || !matches) {
    return { query: { stems: [], standAloneWords: [], quotes: [] }, passages: [], totalResults: 0 }
  }
  const { book, paragraphs } = matches
  const passages =
    from === undefined
      ? paragraphs.map((paragraph) => createPassage(paragraph, book, query, index))
      : paragraphs
          .slice(from, from + passagesPerPage)
          .map((paragraph) => createPassageWithText(paragraph, book, query, index))
  return { query: toSearchQuery(matches, query), passages, totalResults: paragraphs.length }
}
