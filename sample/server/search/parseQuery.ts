import { splitWords } from './terms'

export interface ParsedQuery {
  words: string[]
  /** Each as its words. */
  phrases: string[][]
}

const longestQuery = 300
const phrase = /["\u00AB\u201C\u201E]([^"\u00AB\u201C\u201E\u00BB\u201D]*)["\u00BB\u201D\u201C]/g

/** Words, and phrases between quotation marks; a mark without a partner means nothing. */
export function parseQuery(text: string, language: string): ParsedQuery {
  const phrases: string[][] = []
  const others = text.slice(0, longestQuery).replace(phrase, (_, words: string) => {
    phrases.push(splitWords(words, language))
    return ' '
  })
  return { words: splitWords(others, language), phrases: phrases.filter(({ length }) => length > 0) }
}

export const hasWords = ({ words, phrases }: ParsedQuery): boolean => words.length + phrases.length > 0
