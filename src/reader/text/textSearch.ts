import { escapeRegExp } from 'es-toolkit'
import type { OffsetPair } from '@/reader/text/stableOffsets'

/** The words of a phrase. Each is a list of alternatives, such as the forms of a word. */
export type Quote = string[][]

// Characters that belong to a word. Punctuation is included because of hyphens, such as in "well-known".
const wordCharacterAtEnd = /[\p{L}\p{M}\p{P}]$/u
const wordCharacterAtStart = /^[\p{L}\p{M}\p{P}]/u

/** Matches any of the terms, with the digits, symbols and punctuation around it. */
function createTermPattern(terms: string[]): RegExp {
  // The longest term comes first, because a regular expression uses the first alternative that matches.
  const alternatives = [...new Set(terms)].sort((a, b) => b.length - a.length).map(escapeRegExp)
  return new RegExp(
    `[\\p{Po}\\p{Ps}\\p{Pi}\\p{N}\\p{S}]*(?:${alternatives.join('|')})[\\p{Po}\\p{Pe}\\p{Pf}\\p{N}\\p{S}]*`,
    'giu',
  )
}

/** Yields the real offsets of matches that are whole words. */
function* findTerms(pattern: RegExp, text: string): Generator<OffsetPair> {
  for (const { 0: match, index } of text.matchAll(pattern)) {
    const end = index + match.length
    // Two code units are enough for one character, even if it is a surrogate pair.
    const isPartOfWord =
      wordCharacterAtEnd.test(text.slice(Math.max(index - 2, 0), index)) ||
      wordCharacterAtStart.test(text.slice(end, end + 2))
    if (!isPartOfWord) yield [index, end]
  }
}

/** Returns the real offsets of the terms, but only where they are whole words. */
export const locateSearchTermsInText = (terms: string[], text: string): OffsetPair[] =>
  terms.length ? [...findTerms(createTermPattern(terms), text)] : []

/** Returns the real offsets of a phrase wherever it occurs. Between its words, there must be no letters. */
export function searchQuoteRealOffsets(text: string, quote: Quote): OffsetPair[] {
  const patterns = quote.map(createTermPattern)
  const occurrences: OffsetPair[] = []
  /** Where the search for the next word begins. */
  let position = 0
  /** The start of the first word that has matched. */
  let start = 0
  /** The index of the next word of the phrase. */
  let wordIndex = 0
  for (let pattern = patterns[0]; pattern; pattern = patterns[wordIndex]) {
    const rest = text.slice(position)
    const [match] = findTerms(pattern, rest)
    const isFirstWord = wordIndex === 0
    // The phrase does not occur again.
    if (!match && isFirstWord) break
    const continuesPhrase = match && (isFirstWord || !/\p{L}/u.test(rest.slice(0, match[0])))
    if (!continuesPhrase) {
      // Searches for the first word again, in the text after the words that have already matched.
      wordIndex = 0
      continue
    }
    if (isFirstWord) start = position + match[0]
    position += match[1]
    wordIndex++
    if (wordIndex === patterns.length) {
      occurrences.push([start, position])
      wordIndex = 0
    }
  }
  return occurrences
}

/** Sorts ranges by their start, and merges those that overlap ("over loops") or touch. */
export function normalizingOverLoops(ranges: OffsetPair[]): OffsetPair[] {
  const merged: OffsetPair[] = []
  for (const [start, end] of ranges.toSorted(([a], [b]) => a - b)) {
    const last = merged.at(-1)
    if (last && start <= last[1]) last[1] = Math.max(last[1], end)
    else merged.push([start, end])
  }
  return merged
}

/** Splits a sentence into words. Omits numbers and symbols. */
export const createQuoteFromSentence = (text: string): Quote =>
  (text.match(/[\p{L}\p{M}\p{P}]+/gu) ?? []).filter((word) => /\p{L}/u.test(word)).map((word) => [word])
