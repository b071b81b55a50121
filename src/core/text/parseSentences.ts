import { findArabicWords } from '@/core/text/arabicScript'
import { getLogger } from '@/core/logging/Logger'

const logger = getLogger('SearchTextUtils')

const TERMINATORS = '.?⁇﹖⁈⁉‽؟!\u01C3‼❕❗❢❣ꜝꜞꜟ﹗！…ຯ᠁ฯ⋮⋯⋰⋱︙\uE002'
const DIGITS = '\\u06F0-\\u06F9\\u0660-\\u0669'
const LONGEST_CLAUSE = 100

const sentenceEnd = new RegExp(`[${TERMINATORS}]\\s+(?=\\(?[\\p{Lu}<#])`, 'gu')
const onlyTerminators = new RegExp(`[${TERMINATORS}]+$`, 'u')
const quotation = /["\u00AB\u201C\u201E][^"\u00AB\u201C\u201E\u00BB\u201D\u201F]*["\u00BB\u201D\u201F]/g
const latinLead = new RegExp(`^[^<&0-9${DIGITS}\\p{Lu}\\p{Ll}]*`, 'u')
const arabicLead = new RegExp(`^[^<#${DIGITS}\\p{Script=Arabic}]*`, 'u')
const clauseEnd = /\u060C\s+(?=\(?[\p{Script=Arabic}<])/gu
const freeStandingAnd = /\s+\u0648\s+(?=\(?[\p{Script=Arabic}<])/gu

const withSingleBlanks = (text: string): string => text.replace(/\s{2,}/g, ' ').trim()

/** The pieces between the separators, empty ones left out, and all the separators. */
const split = (text: string, separator: RegExp): [pieces: string[], separators: string[]] => [
  text.split(separator).filter(Boolean),
  text.match(separator) ?? [],
]

/** Puts each text behind a mask of its kind and index, so that no sentence ends inside it. */
const mask = (kind: string, index: number): string => `#${kind}_${index}#`

const unmask = (text: string, kind: string, masked: string[]): string =>
  masked.reduce((result, original, index) => result.replace(mask(kind, index), () => original), text)

function findQuotations(text: string): string[] {
  const tags: string[] = []
  const withoutTags = text.replace(/<[^<>]*>/g, (tag) => mask('tag', tags.push(tag) - 1))
  return (withoutTags.match(quotation) ?? [])
    .filter((quote) => /\p{L}{3}/u.test(quote))
    .map((quote) => unmask(quote, 'tag', tags))
}

function latinSentences(text: string): string[] {
  const quotations = findQuotations(text)
  const masked = quotations.reduce(
    (result, quote, index) => result.replace(quote, mask('quote', index)),
    text,
  )
  const lead = latinLead.exec(masked)?.[0] ?? ''
  const body = withSingleBlanks(masked.slice(lead.length))
  const [[first = '', ...others], ends] = split(body, sentenceEnd)
  const pieces = [lead + first, ...others]
  const restore = (sentence: string) => unmask(sentence, 'quote', quotations)
  if (pieces.length === 1) return pieces.map(restore)
  return pieces.flatMap((piece, index) => {
    const sentence = piece.trim()
    if (!sentence.replace(onlyTerminators, '')) return []
    const whole = sentence + (ends[index] ?? '')
    if ((lead + body).includes(whole)) return [restore(whole)]
    logger.warn(`Get incorrect parsed case for paragraph ${lead + body}`)
    return []
  })
}

/** Sets every separator behind the piece that it ends. */
const joinEnds = (pieces: string[], ends: string[]): string[] =>
  pieces.map((piece, index) => piece + (ends[index] ?? ''))

function arabicSentences(text: string): string[] {
  const [clauses, ends] = split(withSingleBlanks(text.replace(arabicLead, '')), clauseEnd)
  return clauses.flatMap((clause, index) =>
    findArabicWords(clause).length > LONGEST_CLAUSE
      ? joinEnds(...split(clause, freeStandingAnd))
      : [clause + (ends[index] ?? '')],
  )
}

export function parseSentences(text: string, language: string): string[] {
  if (!text.trim()) return []
  if (['en', 'fr', 'pt', 'de', 'it'].includes(language)) return latinSentences(text)
  if (['ar', 'fa'].includes(language)) return arabicSentences(text)
  logger.warn(`Unhandled language: ${language} for split by sentences.`)
  return []
}
