import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'

/** Where something starts and where it ends. */
export type OffsetPair = [start: number, end: number]

export interface Word {
  text: string
  start: number
  end: number
  /** Number of non-whitespace characters up to the word's end. */
  stableEnd: number
}

/** The runs of non-whitespace characters. All offsets count UTF-16 units. */
export function splitIntoWords(text: string, stableStart = 0): Word[] {
  let stableEnd = stableStart
  return Array.from(text.matchAll(/\S+/g), ({ 0: word, index }) => {
    stableEnd += word.length
    return { text: word, start: index, end: index + word.length, stableEnd }
  })
}

const stablePair = ({ text, stableEnd }: Word): OffsetPair => [stableEnd - text.length, stableEnd]

export const collectWordsStableOffsets = (text: string): OffsetPair[] => splitIntoWords(text).map(stablePair)

export const collectWordsStableOffsetsObj = (text: string): { word: string; locator: OffsetPair }[] =>
  splitIntoWords(text).map((word) => ({ word: word.text, locator: stablePair(word) }))

export const countStableLength = (text: string): number => text.replace(/\s+/g, '').length

export const turnIntoStableOffset = (offset: number, text: string): number =>
  countStableLength(text.slice(0, offset))

/** The offsets must ascend; each comes back in the shape in which it was given. */
export function turnIntoStableOffsets(offsets: OffsetPair[], text: string): OffsetPair[]
export function turnIntoStableOffsets(offsets: number[], text: string): number[]
export function turnIntoStableOffsets(offsets: (number | number[])[], text: string): (number | number[])[] {
  let [counted, stable] = [0, 0]
  const turn = (offset: number): number => {
    stable += countStableLength(text.slice(counted, offset))
    counted = offset
    return stable
  }
  return offsets.map((offset) => (Array.isArray(offset) ? offset.map(turn) : turn(offset)))
}

/** The place right before the character that has `offset` others before it: a border counts as a word's start. */
export function findStartPosition<T extends Word>(
  words: T[],
  offset: number,
): [word: T, realOffset: number] | undefined {
  const word = words[binaryFindIndex(words, ({ stableEnd }) => offset < stableEnd)]
  return word && [word, word.end - word.stableEnd + offset]
}

/** The place right behind the character that is number `offset`: a border counts as a word's end. */
export function findEndPosition<T extends Word>(
  words: T[],
  offset: number,
): [word: T, realOffset: number] | undefined {
  const word = words[binaryFindIndex(words, ({ stableEnd }) => offset <= stableEnd)]
  return word && [word, word.end - word.stableEnd + offset]
}

/** Offsets that have no place in the text end the list. */
export function recoverRealOffsets(offsets: OffsetPair[], text: string): OffsetPair[]
export function recoverRealOffsets(offsets: number[], text: string, preferWordEnd?: boolean): number[]
export function recoverRealOffsets(
  offsets: (number | number[])[],
  text: string,
  preferWordEnd = false,
): (number | number[])[] {
  const words = splitIntoWords(text)
  const recover = (offset: number | number[]): number | number[] | undefined => {
    if (typeof offset === 'number')
      return (preferWordEnd ? findEndPosition : findStartPosition)(words, offset)?.[1]
    const [start, end, ...others] = offset
    if (start === undefined || end === undefined || others.length) {
      throw new Error('Illegal parameter: neither a single offset nor word boundaries')
    }
    const pair = [findStartPosition(words, start)?.[1], findEndPosition(words, end)?.[1]]
    return pair.every((place) => place !== undefined) ? pair : undefined
  }
  const recovered: (number | number[])[] = []
  for (const offset of offsets) {
    const place = recover(offset)
    if (place === undefined) break
    recovered.push(place)
  }
  return recovered
}

export const recoverRealOffset = (
  offset: number,
  text: string,
  preferWordEnd?: boolean,
): number | undefined => recoverRealOffsets([offset], text, preferWordEnd)[0]

/** The text from a word's start to a word's end; offsets behind the text count as its end. */
export function sliceByStableOffsets(text: string, start: number, end: number): string {
  const words = splitIntoWords(text)
  const from = findStartPosition(words, start)
  const to = findEndPosition(words, end)
  return from ? text.slice(from[1], to ? to[1] : words.at(-1)?.end) : ''
}

/** Real end of the word at or after a real offset. */
export function findMatchingBoundaryOffset(offset: number, text: string): number | null {
  const word = splitIntoWords(text).find(({ end }) => end > offset)
  return word?.end ?? null
}

/** Real start of the next word that follows white space at or after a real offset. */
export function findNextWordOffset(offset: number, text: string): number | null {
  const word = splitIntoWords(text).find(({ start }) => start > offset)
  return word?.start ?? null
}
