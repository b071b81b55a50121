import { splitIntoWords } from '@/reader/text/stableOffsets'
import { normalizeWord, splitWords } from './terms'

/** A word that can be searched for, and the whole word to which it belongs. */
export interface TextWord {
  /** For example "known". */
  word: string
  /** The result of `normalizeWord`. */
  normalized: string
  /** For example "well-known". The reader only highlights whole words. */
  wholeWord: string
  /** Real offsets of the whole word. */
  start: number
  end: number
  /** Stable offsets of the whole word, including its punctuation. */
  stableStart: number
  stableEnd: number
}

const outerPunctuation = /^[\p{Po}\p{Ps}\p{Pi}\p{S}]+|[\p{Po}\p{Pe}\p{Pf}\p{S}]+$/gu

/** Splits a text into the words that can be searched for. */
export const getTextWords = (text: string, language?: string): TextWord[] =>
  splitIntoWords(text).flatMap((spacedWord) => {
    const wholeWord = spacedWord.text.replace(outerPunctuation, '')
    const start = spacedWord.start + spacedWord.text.indexOf(wholeWord)
    const position = {
      wholeWord,
      start,
      end: start + wholeWord.length,
      stableStart: spacedWord.stableEnd - spacedWord.text.length,
      stableEnd: spacedWord.stableEnd,
    }
    return splitWords(wholeWord, language).map((word) => ({
      ...position,
      word,
      normalized: normalizeWord(word),
    }))
  })
