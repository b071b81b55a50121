import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'

/**
 * The start and end of a word or range. "Stable" offsets do not count white space; "real" offsets are indexes in the
 * text. In "an oak", the "k" has the stable offset 4 and the real offset 5. Both count UTF-16 code units, like
 * `String.length`.
 */
export type OffsetPair = [start: number, end: number]

export interface Word {
  text: string
  /** Real offsets. */
  start: number
  end: number
  /** The stable offset of the word's end. */
  stableEnd: number
}

/** Splits a text at its white space. `stableStart` is the stable offset at which the text begins. */
export function splitIntoWords(text: string, stableStart = 0): Word[] {
  let stableEnd = stableStart
  return Array.from(text.matchAll(/\S+/g), ({ 0: word, index }) => {
    stableEnd += word.length
    return { text: word, start: index, end: index + word.length, stableEnd }
  })
}

const getStableOffsets = ({ text, stableEnd }: Word): OffsetPair => [stableEnd - text.length, stableEnd]

/** Returns the stable start and end offset of each word. */
export const collectWordsStableOffsets = (text: string): OffsetPair[] =>
  splitIntoWords(text).map(getStableOffsets)

export const collectWordsStableOffsetsObj = (text: string): { word: string; locator: OffsetPair }[] =>
  splitIntoWords(text).map((word) => ({ word: word.text, locator: getStableOffsets(word) }))

/** Returns the number of characters without white space, which is the stable offset of the text's end. */
export const countStableLength = (text: string): number => text.replace(/\s+/g, '').length

/** Converts a real offset to a stable one. */
export const turnIntoStableOffset = (offset: number, text: string): number =>
  countStableLength(text.slice(0, offset))

/** Converts real offsets, or pairs of them, to stable ones. They must be in ascending order. */
export function turnIntoStableOffsets(offsets: OffsetPair[], text: string): OffsetPair[]
export function turnIntoStableOffsets(offsets: number[], text: string): number[]
export function turnIntoStableOffsets(offsets: (number | number[])[], text: string): (number | number[])[] {
  let previousOffset = 0
  let stableOffset = 0
  const toStableOffset = (offset: number): number => {
    stableOffset += countStableLength(text.slice(previousOffset, offset))
    previousOffset = offset
    return stableOffset
  }
  return offsets.map((offset) =>
    Array.isArray(offset) ? offset.map(toStableOffset) : toStableOffset(offset),
  )
}

interface WordPosition<T extends Word> {
  /** The word that contains the position. */
  word: T
  realOffset: number
}

/** Finds the position of a stable offset. Between two words, that is after the white space. */
export function findPositionAfterSpace<T extends Word>(
  words: T[],
  offset: number,
): WordPosition<T> | undefined {
  const word = words[binaryFindIndex(words, ({ stableEnd }) => offset < stableEnd)]
  return word && { word, realOffset: word.end - word.stableEnd + offset }
}

/** Finds the position of a stable offset. Between two words, that is before the white space. */
export function findPositionBeforeSpace<T extends Word>(
  words: T[],
  offset: number,
): WordPosition<T> | undefined {
  const word = words[binaryFindIndex(words, ({ stableEnd }) => offset <= stableEnd)]
  return word && { word, realOffset: word.end - word.stableEnd + offset }
}

/**
 * Converts stable offsets, or pairs of them, to real ones. Stops at the first one that is beyond the text. The text of
 * a pair has no white space around it. A single offset between two words becomes the start of the second one, or with
 * `preferWordEnd`, the end of the first one.
 */
export function recoverRealOffsets(offsets: OffsetPair[], text: string): OffsetPair[]
export function recoverRealOffsets(offsets: number[], text: string, preferWordEnd?: boolean): number[]
export function recoverRealOffsets(
  offsets: (number | number[])[],
  text: string,
  preferWordEnd = false,
): (number | number[])[] {
  const words = splitIntoWords(text)
  const toRealOffset = (offset: number | number[]): number | number[] | undefined => {
    if (typeof offset === 'number') {
      return (preferWordEnd ? findPositionBeforeSpace : findPositionAfterSpace)(words, offset)?.realOffset
    }
    const [start, end, ...others] = offset
    if (start === undefined || end === undefined || others.length) {
      throw new Error('Illegal parameter: neither a single offset nor word boundaries')
    }
    const realStart = findPositionAfterSpace(words, start)?.realOffset
    const realEnd = findPositionBeforeSpace(words, end)?.realOffset
    return realStart === undefined || realEnd === undefined ? undefined : [realStart, realEnd]
  }
  const realOffsets: (number | number[])[] = []
  for (const offset of offsets) {
    const realOffset = toRealOffset(offset)
    if (realOffset === undefined) break
    realOffsets.push(realOffset)
  }
  return realOffsets
}

/** Converts a stable offset to a real one. Returns undefined if it is beyond the text. */
export const recoverRealOffset = (
  offset: number,
  text: string,
  preferWordEnd?: boolean,
): number | undefined => recoverRealOffsets([offset], text, preferWordEnd)[0]

/** Returns the text between two stable offsets, without white space around it. */
export function sliceByStableOffsets(text: string, start: number, end: number): string {
  const words = splitIntoWords(text)
  const startPosition = findPositionAfterSpace(words, start)
  if (!startPosition) return ''
  const endPosition = findPositionBeforeSpace(words, end)
  return text.slice(startPosition.realOffset, endPosition ? endPosition.realOffset : words.at(-1)?.end)
}

/** Returns the real end of the word at a real offset, or of the next word if there is none. */
export function findMatchingBoundaryOffset(offset: number, text: string): number | null {
  const word = splitIntoWords(text).find(({ end }) => end > offset)
  return word?.end ?? null
}

/** Returns the real start of the first word that begins after a real offset. */
export function findNextWordOffset(offset: number, text: string): number | null {
  const word = splitIntoWords(text).find(({ start }) => start > offset)
  return word?.start ?? null
}
