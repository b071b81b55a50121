import { splitWords } from './terms'

export interface ParsedQuery {
  /** The words outside of quotation marks. */
  words: string[]
  /** The words of each phrase in quotation marks. */
  phrases: string[][]
}

const maxQueryLength = 300
const quotedPhrase = /["\u00AB\u201C\u201E]([^"\u00AB\u201C\u201E\u00BB\u201D]*)["\u00BB\u201D\u201C]/g

export function parseQuery(text: string, language: string): ParsedQuery {
  const phrases: string[][] = []
  const otherText = text.slice(0, maxQueryLength).replace(quotedPhrase, (_, phrase: string) => {
    phrases.push(splitWords(phrase, language))
    return ' '
  })
  return { words: splitWords(otherText, language), phrases: phrases.filter(({ length }) => length > 0) }
}

export const hasWords = ({ words, phrases }: ParsedQuery): boolean => words.length + phrases.length > 0
