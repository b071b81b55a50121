import { expect, test } from 'vitest'
import { findOldBlocks } from './findOldBlocks'

/** The texts of the blocks. Small letters are corrected versions. */
const texts: Record<string, string> = {
  A: 'Mr Pask had lost his voice.',
  a: 'Mr Pask had lost his book.',
  B: 'Nobody tied a knot, but the nets hung from the beams like brown rain.',
  b: 'Nobody tied a knot, but the nets hung from the roof like brown rain.',
  '<': 'Nobody tied a knot.',
  '>': 'But the nets hung from the beams like brown rain.',
  C: 'It was noon.',
  X: 'Tilda wound the twine.',
}
const getTexts = (letters: string): string[] => [...letters].map((letter) => texts[letter] ?? '')

test.each([
  ['two neighbours are corrected', 'ABC', 'abC', [0, 1, 2]],
  ['a block is added before a corrected one', 'ABC', 'AXbC', [0, undefined, 1, 2]],
  ['a block is deleted before a corrected one', 'ABC', 'bC', [1, 2]],
  ['two blocks are swapped', 'ABC', 'BAC', [1, 0, 2]],
  ['one of two equal blocks is corrected', 'ABCB', 'AbCB', [0, 1, 2, 3]],
  ['one of two equal blocks is deleted', 'ABCB', 'ACB', [0, 2, 3]],
  ['a block is replaced', 'ABC', 'AXC', [0, undefined, 2]],
  ['a block is split', 'ABC', 'A<>C', [0, undefined, undefined, 2]],
  ['a block is similar to two others', 'ABC', 'AbbC', [0, undefined, undefined, 2]],
])('notes stay at their blocks if %s', (_change, oldLetters, letters, oldIndexes) => {
  expect(findOldBlocks(getTexts(oldLetters), getTexts(letters))).toEqual(oldIndexes)
})
