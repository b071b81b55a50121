import fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { checkProperty } from '@/reader/text/generatedCasesForTest'
import {
  deserialize,
  getRangeDifference,
  InTextLocator,
  InTextRangeLocator,
  ParagraphIndexedLocator,
  ParagraphLocator,
  PublicationEndLocator,
  PublicationLocator,
  PublicationStartLocator,
  RangeLocator,
  serialize,
} from '@/reader/text/LocatorModel'

const parseRange = (text: string): RangeLocator => {
  const locator = deserialize(text)
  if (!(locator instanceof RangeLocator)) throw new Error(`${text} is not a range`)
  return locator
}

describe('the text of a locator', () => {
  test.each([
    ['', 'PublicationStartLocator[]'],
    ['-', 'PublicationEndLocator[-]'],
    ['---', 'RangeLocator[---]'],
    ['007', 'ParagraphLocator[7]'],
    ['12a', 'ParagraphLocator[12a]'],
    ['12.', 'InTextLocator[12.0]'],
    ['"12.5"', 'InTextLocator[12.5]'],
    ['12_-1', 'ParagraphIndexedLocator[12_-1]'],
    ['12.3.40', 'InTextRangeLocator[12.3.40]'],
    ['12.3--14.5', 'InTextRangeLocator[12.3--14.5]'],
    ['12.3--14', 'RangeLocator[12.3--14]'],
    ['12_-1--13_-1', 'RangeLocator[12_-1--13_-1]'],
  ])('the locator text %j is parsed as %s', (text, description) => {
    expect(deserialize(text).toString()).toBe(description)
  })

  test.each([
    ['para_12', 'Paragraph ID (para) does not match pattern ^\\D*(\\d+)(\\D*)$'],
    ['""', 'Paragraph ID () does not match pattern'],
    ['12.abc', 'Logical character offset should be a number, equal or greater than 0'],
    ['12_0', 'Paragraph index ("0") should be numeric, either less than or greater than zero'],
    ['12_', 'Paragraph index ("") should be numeric'],
    [
      '12.5.3',
      'Incorrect RangeLocator: end InTextLocator[12.3] should never precede start InTextLocator[12.5]',
    ],
  ])('the locator text %j is rejected: %s', (text, message) => {
    const parse = () => deserialize(text)
    expect(parse).toThrow(message)
  })

  test('locators of unknown classes cannot be converted to text', () => {
    class WithoutKind extends PublicationLocator {}
    class UnknownKind extends ParagraphLocator {}
    expect(() => serialize(new WithoutKind())).toThrow('Attempt to serialize PublicationLocator')
    expect(() => serialize(new UnknownKind(1))).toThrow('Attempt to serialize unknown Locator')
  })

  test('in JSON, a locator is its serialized text', () => {
    expect(JSON.stringify({ start: deserialize('12.3') })).toBe('{"start":"12.3"}')
  })
})

test('locators are frozen, and their paragraph and offset are numbers', () => {
  const locator = parseRange('12.3.40')
  expect(
    [locator, locator.startLocator, locator.endLocator, deserialize('3'), deserialize('')].every(
      Object.isFrozen,
    ),
  ).toBe(true)
  expect(locator.startLocator).toMatchObject({ _paragraphNumber: 12, logicalCharOffset: 3 })
})

test('InTextRangeLocator rejects a start or end without an offset', () => {
  const create = () => new InTextRangeLocator(new ParagraphLocator('para_12'), new InTextLocator(12, 3))
  expect(create).toThrow('ParagraphLocator should not be used to start InTextRangeLocator')
})

test.each([
  ['12', '<', '12a'],
  ['12a', '<', '13'],
  ['9', '<', '10'],
  ['12.0', '=', '12'],
  ['12_-1', '<', '12'],
  ['12_-1', '<', '12.0'],
  ['12_1', '>', '12.900'],
  ['12_1', '<', '13'],
  ['12.3.8', '=', '12.5'],
  ['12.3.8', '=', '12.8'],
  ['12.3.8', '<', '12.9'],
  ['12.3.8', '<', '12.3.9'],
  ['', '<', '1'],
  ['-', '>', '99'],
])('compareTo orders locators: %s %s %s', (a, sign, b) => {
  const order = deserialize(a).compareTo(deserialize(b))
  expect(order < 0 ? '<' : order > 0 ? '>' : '=').toBe(sign)
})

test('`contains` is true for positions and ranges that overlap or touch the range', () => {
  const locator = parseRange('12.3.8')
  expect(
    ['12.8', '12.8--13.0', '12.9--13.0', '12.2'].map((text) => locator.contains(deserialize(text))),
  ).toEqual([true, true, false, false])
})

test('equalsByBasis throws an error for a range', () => {
  expect(() => deserialize('12').equalsByBasis(parseRange('12.3.8'))).toThrow(
    'InTextRangeLocator: basis comparison algorithm must be implemented by subclass',
  )
})

test.each([
  ['12.0.10', '12.5.20', [['12.0.5'], ['12.10.20']]],
  ['12.0.20', '12.5.10', [['12.0.5', '12.10.20'], []]],
  ['12.0.5', '12.5.9', [['12.0.5'], ['12.5.9']]],
  ['12.3--14.0', '12.3--14.0', null],
])('getRangeDifference of %s and %s returns %j', (a, b, difference) => {
  expect(
    getRangeDifference(parseRange(a), parseRange(b))?.map((list) => list.map(serialize)) ?? null,
  ).toEqual(difference)
})

describe('generated locators', () => {
  const paragraphId = fc
    .tuple(fc.integer({ min: 0, max: 4 }), fc.constantFrom('', '', 'a', 'b'))
    .map((parts) => parts.join(''))
  const inTextPositions = fc
    .tuple(paragraphId, fc.nat(6))
    .map(([paragraph, offset]) => new InTextLocator(paragraph, offset))
  const indexedPositions = fc
    .tuple(paragraphId, fc.constantFrom(-2, -1, 1, 2))
    .map(([paragraph, index]) => new ParagraphIndexedLocator(paragraph, index))
  const publicationEdges = fc.constantFrom(new PublicationStartLocator(), new PublicationEndLocator())
  const positions: fc.Arbitrary<PublicationLocator> = fc.oneof(
    inTextPositions,
    indexedPositions,
    publicationEdges,
    paragraphId.map((paragraph) => new ParagraphLocator(paragraph)),
  )
  const sortPair = <T extends PublicationLocator>([a, b]: [T, T]): [T, T] => (b.precedes(a) ? [b, a] : [a, b])
  const inTextRanges = fc
    .tuple(inTextPositions, inTextPositions)
    .map((pair) => new InTextRangeLocator(...sortPair(pair)))
  const otherRanges = fc.tuple(positions, positions).map((pair) => new RangeLocator(...sortPair(pair)))
  const anyLocator: fc.Arbitrary<PublicationLocator> = fc.oneof(positions, inTextRanges, otherRanges)

  const isPublicationEdge = (locator: PublicationLocator) =>
    locator instanceof PublicationStartLocator || locator instanceof PublicationEndLocator

  test('locators stay the same when they are converted to text and back', () => {
    // Some ranges have the same text as a locator of another class, and are parsed as that class.
    const hasUniqueText = (locator: PublicationLocator) =>
      locator.kind !== 'RangeLocator' ||
      !(locator instanceof RangeLocator) ||
      (!(locator.startLocator instanceof PublicationEndLocator) &&
        !(locator.startLocator instanceof InTextLocator && locator.endLocator instanceof InTextLocator))
    checkProperty(anyLocator.filter(hasUniqueText), (locator) => {
      expect(deserialize(locator.serialize())).toStrictEqual(locator)
    })
  })

  test('comparing two locators in the other direction gives the opposite result', () => {
    // For these classes, `compareTo` is only correct if the range is on the left.
    const isComparable = ([a, b]: PublicationLocator[]) =>
      !(b instanceof RangeLocator && a && (isPublicationEdge(a) || a instanceof ParagraphIndexedLocator))
    checkProperty(
      fc.tuple(anyLocator, anyLocator).filter(([a, b]) => isComparable([a, b]) && isComparable([b, a])),
      ([a, b]) => {
        expect(Math.sign(a.compareTo(b)) + Math.sign(b.compareTo(a))).toBe(0)
      },
    )
  })
})
