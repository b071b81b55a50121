import { countBy, groupBy, range, takeWhile } from 'es-toolkit'
import { distance } from 'fastest-levenshtein'

/** If a larger part of its characters has changed, a block counts as new. */
const MAX_DIFFERENCE = 1 / 3
/**
 * How many blocks can be added or deleted between an unchanged block and a corrected one. Without this limit, it would
 * take minutes to compare a long book in which every block has changed.
 */
const MAX_SHIFT = 20

const indexByText = (texts: string[]): Record<string, number[]> =>
  groupBy(range(texts.length), (index) => texts[index] ?? '')

/** Returns the old index of each block whose text is the same, even if the block was moved. */
function findUnchangedBlocks(oldTexts: string[], texts: string[]): (number | undefined)[] {
  const [oldIndexes, indexes] = [indexByText(oldTexts), indexByText(texts)]
  return texts.map((text, index) => {
    const [oldEqual = [], equal = []] = [oldIndexes[text], indexes[text]]
    // Equal blocks keep their order. If there are more or fewer than before, it is uncertain which one is which.
    return oldEqual.length === equal.length ? oldEqual[equal.indexOf(index)] : undefined
  })
}

/** Whether a text is the end of another one. Its first letter can have become a capital letter. */
const isEnd = (end: string, text: string): boolean => text.toLowerCase().endsWith(` ${end.toLowerCase()}`)

function isCorrection(oldText: string, text: string): boolean {
  // If a block was split or joined, and only its end is the same, its notes would appear at other words, because they
  // are stored with their distance from the start of the block.
  if (isEnd(text, oldText) || isEnd(oldText, text)) return false
  return distance(oldText, text) <= MAX_DIFFERENCE * Math.max(oldText.length, text.length)
}

/**
 * Compares two versions of a book, each a list with the text of every block. Returns the old index of each block, even if
 * the block was moved or corrected. Returns undefined for new blocks and in case of doubt, because a note must never
 * appear at another paragraph.
 */
export function findOldBlocks(oldTexts: string[], texts: string[]): (number | undefined)[] {
  const unchangedBlocks = findUnchangedBlocks(oldTexts, texts)
  const unchangedOldIndexes = new Set(unchangedBlocks)
  let lastUnchanged = { index: -1, oldIndex: -1 }
  const candidates = texts.map((text, index) => {
    const unchangedBlock = unchangedBlocks[index]
    if (unchangedBlock !== undefined) {
      lastUnchanged = { index, oldIndex: unchangedBlock }
      return [unchangedBlock]
    }
    // A corrected block is between the same unchanged blocks as before.
    const { index: start, oldIndex: oldStart } = lastUnchanged
    return takeWhile(
      range(oldStart + 1, oldTexts.length),
      (oldIndex) => !unchangedOldIndexes.has(oldIndex),
    ).filter(
      (oldIndex) =>
        Math.abs(oldIndex - oldStart - (index - start)) <= MAX_SHIFT &&
        isCorrection(oldTexts[oldIndex] ?? '', text),
    )
  })
  // If a block is similar to several others, it is uncertain which one was corrected.
  const counts = countBy(candidates.flat(), (oldIndex) => oldIndex)
  return candidates.map(([oldIndex, ...others]) =>
    oldIndex !== undefined && others.length === 0 && counts[oldIndex] === 1 ? oldIndex : undefined,
  )
}
