import { splitIntoWords } from '@/reader/text/stableOffsets'
import { foldWord, splitWords } from './terms'

export interface TextWord {
  word: string
  folded: string
  /** With what hangs on to it, such as a hyphen and a second word: only so does a reader mark it. */
  form: string
  /** Of the form in the text. */
  start: number
  end: number
  /** Of the run of characters, white space not counted. */
  stableStart: number
  stableEnd: number
}

const around = /^[\p{Po}\p{Ps}\p{Pi}\p{S}]+|[\p{Po}\p{Pe}\p{Pf}\p{S}]+$/gu

export const textWords = (text: string, language?: string): TextWord[] =>
  splitIntoWords(text).flatMap((run) => {
    const form = run.text.replace(around, '')
    const start = run.start + run.text.indexOf(form)
    const place = {
      form,
      start,
      end: start + form.length,
      stableStart: run.stableEnd - run.text.length,
      stableEnd: run.stableEnd,
    }
    return splitWords(form, language).map((word) => ({ ...place, word, folded: foldWord(word) }))
  })
