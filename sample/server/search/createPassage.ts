import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { SearchPassage } from '@/search/SearchPassage'
import type { BookEntry } from '../../library/publishing/Publication'
import { getTextWords, type TextWord } from './getTextWords'
import type { ParsedQuery } from './parseQuery'
import type { PublishedParagraph } from './readPublishedParagraphs'
import { normalizeWord } from './terms'
import { findPhraseMatches, type TextIndex } from './TextIndex'

/** The approximate length of the text that is shown, in characters. */
const textLength = 200
/** The approximate length of the part before the first match. */
const lengthBeforeMatch = 60

function findMatches(text: string, { words, phrases }: ParsedQuery, index: TextIndex): TextWord[] {
  const textWords = getTextWords(text, index.language)
  const terms = new Set(words.flatMap((word) => index.getQueryTerms(word)))
  const wordsInPhrases = new Set(
    phrases.flatMap((phrase) => findPhraseMatches(textWords, phrase.map(normalizeWord)).flat()),
  )
  return textWords.filter(
    (textWord) =>
      wordsInPhrases.has(textWord) || index.getTextTerms(textWord.word).some((term) => terms.has(term)),
  )
}

/** Returns the range from the first to the last match. */
function createLocator(paraId: string, matches: TextWord[]): string {
  const start = new InTextLocator(paraId, matches[0]?.stableStart ?? 0)
  const end = new InTextLocator(paraId, matches.at(-1)?.stableEnd ?? 0)
  return new InTextRangeLocator(start, end).serialize()
}

const createPassageFromMatches = (
  { id, publicationId, paraId }: PublishedParagraph,
  { slug = publicationId }: Pick<BookEntry, 'slug'>,
  matches: TextWord[],
): SearchPassage => ({ docId: id, publicationId, slug, paraId, locator: createLocator(paraId, matches) })

/** Creates the search result for a paragraph, without its text. */
export const createPassage = (
  paragraph: PublishedParagraph,
  book: BookEntry,
  query: ParsedQuery,
  index: TextIndex,
): SearchPassage => createPassageFromMatches(paragraph, book, findMatches(paragraph.text, query, index))

/**
 * Creates the search result for a paragraph, with the text around the first match. `marks` are the start and end of
 * each match in this text.
 */
export function createPassageWithText(
  paragraph: PublishedParagraph,
  book: BookEntry,
  query: ParsedQuery,
  index: TextIndex,
): SearchPassage & { text: string; marks: [start: number, end: number][] } {
  const { text } = paragraph
  const matches = findMatches(text, query, index)
  const firstMatch = matches[0] ?? { start: 0, end: 0 }
  const start =
    firstMatch.start > lengthBeforeMatch ? text.indexOf(' ', firstMatch.start - lengthBeforeMatch) + 1 : 0
  const includesEnd = text.length - start <= textLength
  const end = includesEnd ? text.length : Math.max(text.lastIndexOf(' ', start + textLength), firstMatch.end)
  const prefix = start ? '… ' : ''
  // The difference between an offset in the shown text and the same one in the paragraph.
  const shift = prefix.length - start
  // The parts of a word such as "well-known" have the same start, and get one mark.
  const marks = new Map(matches.filter((match) => match.end <= end).map((match) => [match.start, match.end]))
  return {
    ...createPassageFromMatches(paragraph, book, matches),
    text: `${prefix}${text.slice(start, end)}${includesEnd ? '' : ' …'}`,
    marks: [...marks].map(([markStart, markEnd]) => [markStart + shift, markEnd + shift]),
  }
}
