import { getLogger } from '@/core/logging/Logger'
import { findArabicWords } from '@/core/text/arabicScript'

const logger = getLogger('SearchTextUtils')

/**
 * Splits a paragraph into sentences, or into clauses if it is in Arabic or Persian. Markup in it stays. Returns an
 * empty list for languages without rules.
 */
export function parseSentences(text: string, language: string): string[] {
  const paragraph = text.replace(/\s{2,}/g, ' ').trim()
  if (!paragraph) return []
  if (['en', 'fr', 'pt', 'de', 'it'].includes(language)) return parseLatinSentences(paragraph)
  if (['ar', 'fa'].includes(language)) return parseArabicClauses(paragraph)
  logger.warn(`Unhandled language: ${language} for split by sentences.`)
  return []
}

const TERMINATORS = '.?⁇﹖⁈⁉‽؟!\u01C3‼❕❗❢❣ꜝꜞꜟ﹗！…ຯ᠁ฯ⋮⋯⋰⋱︙\uE002'
const ARABIC_DIGITS = '\\u06F0-\\u06F9\\u0660-\\u0669'

/** A terminator before a capital letter or a tag. */
const sentenceEnd = new RegExp(`[${TERMINATORS}]\\s+(?=\\(?[\\p{Lu}<#])`, 'gu')
/** The characters before the first letter, digit or tag. */
const latinLead = new RegExp(`^[^<&0-9${ARABIC_DIGITS}\\p{Lu}\\p{Ll}]*`, 'u')

/** Splits a text after each sentence, but not inside quotations: 'He said: “Stop. Go home.” Then he left.' is one. */
function parseLatinSentences(paragraph: string): string[] {
  const outline = hideTagsAndQuotations(paragraph)
  const leadLength = latinLead.exec(outline)?.[0].length ?? 0
  // A paragraph can begin with "...", which is not a sentence.
  const ends = findEnds(outline, sentenceEnd).filter((end) => end > leadLength)
  return splitAt(paragraph, ends)
}

/**
 * Replaces tags and quotations with as many other characters, so that no sentence ends inside them. A tag still begins
 * with "<", and a quotation becomes a word in capital letters.
 */
function hideTagsAndQuotations(text: string): string {
  const quotation = /["\u00AB\u201C\u201E][^"\u00AB\u201C\u201E\u00BB\u201D\u201F]*["\u00BB\u201D\u201F]/g
  return text
    .replace(/<[^<>]*>/g, (tag) => '<'.padEnd(tag.length, '_'))
    .replace(quotation, (quote) => (/\p{L}{3}/u.test(quote) ? 'Q'.repeat(quote.length) : quote))
}

/** The characters before the first Arabic letter, digit or tag. */
const arabicLead = new RegExp(`^[^<#${ARABIC_DIGITS}\\p{Script=Arabic}]*`, 'u')
/** An Arabic comma. */
const clauseEnd = /\u060C\s+(?=\(?[\p{Script=Arabic}<])/gu
/** The word "and" (waw), if it is not written together with the next word. */
const separateAnd = /\s+\u0648\s+(?=\(?[\p{Script=Arabic}<])/gu
/** In words. */
const MAX_CLAUSE_LENGTH = 100

/**
 * Splits Arabic text after its commas, because it has no capital letters that mark the start of a sentence. A clause of
 * more than 100 words is split again after each separate "and", and loses its comma.
 */
function parseArabicClauses(paragraph: string): string[] {
  const text = paragraph.replace(arabicLead, '')
  if (!text) return []
  return splitAt(text, findEnds(text, clauseEnd)).flatMap((clause) => {
    if (findArabicWords(clause).length <= MAX_CLAUSE_LENGTH) return clause
    const longClause = clause.replace(/\u060C\s+$/, '')
    return splitAt(longClause, findEnds(longClause, separateAnd))
  })
}

/** Returns the positions at which the matches of `pattern` end. */
const findEnds = (text: string, pattern: RegExp): number[] =>
  [...text.matchAll(pattern)].map((match) => match.index + match[0].length)

/** Splits a text at these positions. */
const splitAt = (text: string, positions: number[]): string[] =>
  [0, ...positions].map((start, index) => text.slice(start, positions[index]))
