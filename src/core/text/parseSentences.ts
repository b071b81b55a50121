import { findArabicWords } from '@/core/text/arabicScript'
import { getLogger } from '@/core/logging/Logger'

const logger = getLogger('SearchTextUtils')

const TERMINATORS = '.?⁇﹖⁈⁉‽؟!\u01C3‼❕❗❢❣ꜝꜞꜟ﹗！…ຯ᠁ฯ⋮⋯⋰⋱︙\uE002'
const ARABIC_DIGITS = '\\u06F0-\\u06F9\\u0660-\\u0669'
/** In words. */
const MAX_CLAUSE_LENGTH = 100

const sentenceEnd = new RegExp(`[${TERMINATORS}]\\s+(?=\\(?[\\p{Lu}<#])`, 'gu')
const lastTerminators = new RegExp(`[${TERMINATORS}]+$`, 'u')
const quotation = /["\u00AB\u201C\u201E][^"\u00AB\u201C\u201E\u00BB\u201D\u201F]*["\u00BB\u201D\u201F]/g
/** The characters before the first letter, digit or tag. They belong to the first sentence. */
const latinLead = new RegExp(`^[^<&0-9${ARABIC_DIGITS}\\p{Lu}\\p{Ll}]*`, 'u')
/** The same for Arabic text, where these characters are dropped. */
const arabicLead = new RegExp(`^[^<#${ARABIC_DIGITS}\\p{Script=Arabic}]*`, 'u')
/** An Arabic comma. */
const clauseEnd = /\u060C\s+(?=\(?[\p{Script=Arabic}<])/gu
/** The word "and" (waw), if it is not written together with the next word. */
const separateAnd = /\s+\u0648\s+(?=\(?[\p{Script=Arabic}<])/gu

const normalizeSpaces = (text: string): string => text.replace(/\s{2,}/g, ' ').trim()

/** Splits the text at the separators and returns both the parts, without empty ones, and the separators. */
const splitWithSeparators = (text: string, separator: RegExp): { parts: string[]; separators: string[] } => ({
  parts: text.split(separator).filter(Boolean),
  separators: text.match(separator) ?? [],
})

/** Returns a text that temporarily replaces a tag or quotation, so that no sentence ends inside it. */
const createPlaceholder = (kind: string, index: number): string => `#${kind}_${index}#`

/** Replaces the placeholders with the original tags or quotations. */
const restoreOriginals = (text: string, kind: string, originals: string[]): string =>
  originals.reduce(
    (result, original, index) => result.replace(createPlaceholder(kind, index), () => original),
    text,
  )

/** Returns the quotations in a text. Quotation marks inside a tag do not count. */
function findQuotations(text: string): string[] {
  const tags: string[] = []
  const withoutTags = text.replace(/<[^<>]*>/g, (tag) => createPlaceholder('tag', tags.push(tag) - 1))
  return (withoutTags.match(quotation) ?? [])
    .filter((quote) => /\p{L}{3}/u.test(quote))
    .map((quote) => restoreOriginals(quote, 'tag', tags))
}

/**
 * Splits a text after each ".", "?" or similar character that is followed by a capital letter, a tag or a quotation.
 * Placeholders replace the quotations until the end, so that no sentence ends inside them. For example, 'He said:
 * “Stop. Go home.” Then he left. We stayed.' has two sentences.
 */
function parseLatinSentences(text: string): string[] {
  const quotations = findQuotations(text)
  const withoutQuotations = quotations.reduce(
    (result, quote, index) => result.replace(quote, createPlaceholder('quote', index)),
    text,
  )
  const lead = latinLead.exec(withoutQuotations)?.[0] ?? ''
  const body = normalizeSpaces(withoutQuotations.slice(lead.length))
  const { parts, separators } = splitWithSeparators(body, sentenceEnd)
  const [first = '', ...others] = parts
  const sentences = [lead + first, ...others]
  const restore = (sentence: string) => restoreOriginals(sentence, 'quote', quotations)
  // A single sentence is kept even if it is only punctuation, for example "...".
  if (sentences.length === 1) return sentences.map(restore)
  return sentences.flatMap((sentence, index) => {
    const isPunctuation = sentence.trim().replace(lastTerminators, '') === ''
    // The end stays untrimmed, because in French there is a space before "?" and "!".
    return isPunctuation ? [] : [restore(sentence.trimStart() + (separators[index] ?? ''))]
  })
}

/** Splits the text after each separator. */
function splitAfter(text: string, separator: RegExp): string[] {
  const { parts, separators } = splitWithSeparators(text, separator)
  return parts.map((part, index) => part + (separators[index] ?? ''))
}

/**
 * Splits Arabic text at its commas, because it has no capital letters that mark the start of a sentence. A clause of
 * more than 100 words is split again after each separate "and". The comma after such a clause is left out.
 */
function parseArabicClauses(text: string): string[] {
  const { parts, separators } = splitWithSeparators(normalizeSpaces(text.replace(arabicLead, '')), clauseEnd)
  return parts.flatMap((clause, index) =>
    findArabicWords(clause).length > MAX_CLAUSE_LENGTH
      ? splitAfter(clause, separateAnd)
      : [clause + (separators[index] ?? '')],
  )
}

/**
 * Splits a paragraph into sentences, or into clauses if it is in Arabic or Persian. Markup in it stays. Returns an
 * empty list for languages without rules.
 */
export function parseSentences(text: string, language: string): string[] {
  if (!text.trim()) return []
  if (['en', 'fr', 'pt', 'de', 'it'].includes(language)) return parseLatinSentences(text)
  if (['ar', 'fa'].includes(language)) return parseArabicClauses(text)
  logger.warn(`Unhandled language: ${language} for split by sentences.`)
  return []
}
