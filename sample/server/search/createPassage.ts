import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { SearchPassage } from '@/search/SearchPassage'
import type { BookEntry } from '../../library/publishing/Publication'
import type { ParsedQuery } from './parseQuery'
import type { PublishedParagraph } from './readPublishedParagraphs'
import { normalizeWord } from './terms'
import { findPhrase, type TextIndex } from './TextIndex'
import { getTextWords, type TextWord } from './getTextWords'

const shownLength = 200
const shownBefore = 60

function findQueried(text: string, { words, phrases }: ParsedQuery, index: TextIndex): TextWord[] {
  const textOrder = getTextWords(text, index.language)
  const terms = new Set(words.flatMap((word) => index.getQueryTerms(word)))
  const inPhrases = new Set(
    phrases.flatMap((phrase) => findPhrase(textOrder, phrase.map(normalizeWord)).flat()),
  )
  return textOrder.filter(
    (found) => inPhrases.has(found) || index.getTextTerms(found.word).some((term) => terms.has(term)),
  )
}

function locate(paraId: string, found: TextWord[]): string {
  const place = (offset = 0): InTextLocator => new InTextLocator(paraId, offset)
  return new InTextRangeLocator(place(found[0]?.stableStart), place(found.at(-1)?.stableEnd)).serialize()
}

const describe = (
  { id, publicationId, paraId }: PublishedParagraph,
  { slug = publicationId }: Pick<BookEntry, 'slug'>,
  found: TextWord[],
): SearchPassage => ({ docId: id, publicationId, slug, paraId, locator: locate(paraId, found) })

type Details = [paragraph: PublishedParagraph, book: BookEntry, query: ParsedQuery, index: TextIndex]

export const createPassage = (...[paragraph, book, query, index]: Details): SearchPassage =>
  describe(paragraph, book, findQueried(paragraph.text, query, index))

/** With the words around the first found one, and where in them the found ones stand. */
export function createPassageWithText(
  ...[paragraph, book, query, index]: Details
): SearchPassage & { text: string; marks: [number, number][] } {
  const { text } = paragraph
  const found = findQueried(text, query, index)
  const first = found[0] ?? { start: 0, end: 0 }
  const from = first.start > shownBefore ? text.indexOf(' ', first.start - shownBefore) + 1 : 0
  const isRest = text.length - from <= shownLength
  const to = isRest ? text.length : Math.max(text.lastIndexOf(' ', from + shownLength), first.end)
  const lead = from ? '… ' : ''
  const shift = lead.length - from
  const marks = new Map(found.filter(({ end }) => end <= to).map(({ start, end }) => [start, end]))
  return {
    ...describe(paragraph, book, found),
    text: `${lead}${text.slice(from, to)}${isRest ? '' : ' …'}`,
    marks: [...marks].map(([start, end]) => [start + shift, end + shift]),
  }
}
