import { expect, test } from 'vitest'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

const range = deserialize('12.5--14.0')

test('a selection string contains block ids if the block id of its start is known, otherwise paragraph ids', () => {
  if (!(range instanceof InTextRangeLocator)) throw new Error('not an in-text range')
  expect(SelectionStringUtils.createSelectionStringFromLocator(range)).toBe('12.5~14.0')
  expect(SelectionStringUtils.createSelectionStringWithBlockId(range, 'b', 'c')).toBe('b.5~c.0')
  expect(SelectionStringUtils.createSelectionStringWithBlockId(range, 'b', null)).toBe('b.5~b.0')
  expect(SelectionStringUtils.createSelectionStringWithBlockId(range, null, 'c')).toBe('12.5~14.0')
})

test.each([
  ['12.5~14.0', { start: deserialize('12.5'), end: deserialize('14.0') }],
  ['~', { start: deserialize(''), end: deserialize('') }],
  [
    '12a.5~12a.9',
    { start: { blockId: '12a', logicalCharOffset: 5 }, end: { blockId: '12a', logicalCharOffset: 9 } },
  ],
  [
    'abc%2Dx.4~abc%2Dx.9',
    { start: { blockId: 'abc-x', logicalCharOffset: 4 }, end: { blockId: 'abc-x', logicalCharOffset: 9 } },
  ],
  ['12.5', null],
  ['b.4', null],
  ['b~c.4', null],
  ['12.5~12_0', null],
  ['b%.4~b.9', null],
  ['  ', null],
  [undefined, null],
])('the selection string %j is parsed, or null is returned if it is damaged', (text, highlight) => {
  expect(SelectionStringUtils.createSelectionHighlightFromString(text)).toStrictEqual(highlight)
})

test('parseRawStems and parseRawQuotes omit blank stems and empty words', () => {
  expect(SelectionStringUtils.parseRawStems(['cat ', ' ', ''])).toEqual(['cat '])
  expect(SelectionStringUtils.parseRawQuotes([' big  dog ', null])).toEqual([[['big'], ['dog']], []])
})
