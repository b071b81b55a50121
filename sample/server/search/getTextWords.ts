import { splitIntoWords } from '@/reader/text/stableOffsets'
import { normalizeWord, splitWords } from './terms'

export interface TextWord {
  word: string
  normalized: string
  /** With what hangs on to it, such as a hyphen and a second word: only so does a reader mark it. */
  wholeWord: string
  /** Of the form in the text. */
  start: number
  end: number
  /** Of the run of characters, white space not counted. */
  stableStart: number
  stableEnd: number
}

const around = /^[\p{Po}\p{Ps}\p{Pi}\p{S}]+|[\p{Po}\p{Pe}\p{Pf}\p{S}]+$/gu

export const getTextWords = (text: string, language?: string): TextWord[] =>
  splitIntoWords(text).flatMap((run) => {
    const wholeWord = run.text.replace(around, '')
    const start = run.start + run.text.indexOf(wholeWord)
    const place = {
      wholeWord,
      start,
      end: start + wholeWord.length,
      stableStart: run.stableEnd - run.text.length,
      stableEnd: run.stableEnd,
    }
    return splitWords(wholeWord, language).map((word) => ({
      ...place,
      word,
      normalized: normalizeWord(word),
    }))
  })
