type PointKind = 'ParagraphLocator' | 'ParagraphIndexedLocator' | 'InTextLocator'
type RangeKind = 'RangeLocator' | 'InTextRangeLocator'
type LocatorKind =
  'PublicationLocator' | 'PublicationStartLocator' | 'PublicationEndLocator' | PointKind | RangeKind

/** Digits with an optional suffix, such as "12a". The id of an element, such as "para_12", is accepted, too. */
const PARAGRAPH_ID = /^\D*(\d+)(\D*)$/
const suffixOrder = new Intl.Collator('en')

/** Reverses the result of a comparison. Returns 0 instead of -0, because `Object.is` distinguishes them. */
const negate = (order: number): number => (order === 0 ? 0 : -order)

/** Returns false for instances of subclasses, unlike `instanceof`. */
const isExactly = <T extends PublicationLocator>(
  locator: PublicationLocator,
  locatorClass: new (...args: never[]) => T,
): locator is T => locator.constructor === locatorClass

/**
 * A position or range in a publication, for example a reading position, a spoken word or a selected passage. Locators
 * cannot be changed.
 */
export abstract class PublicationLocator {
  /** The name of the class, for messages. `constructor.name` can be a shortened name in the built application. */
  get kind(): LocatorKind {
    return 'PublicationLocator'
  }

  /**
   * Returns a negative number if this locator is before the other one, a positive number if it is after it, and 0 if
   * they are equal. If a class has no rule for the other locator, it reverses the result of that locator's `compareTo`.
   */
  compareTo(_other: PublicationLocator): number {
    throw new Error(`${this.kind}: comparison algorithm must be implemented by subclass`)
  }

  /** Compares only the paragraphs, not the offsets in them. Ranges do not support this. */
  compareBasisTo(_other: PublicationLocator): number {
    throw new Error(`${this.kind}: basis comparison algorithm must be implemented by subclass`)
  }

  /** Also returns true for a paragraph and a position in its text, and for a range and a position in it. */
  equals(other: PublicationLocator): boolean {
    return this.compareTo(other) === 0
  }

  /** Returns whether two positions are in the same paragraph. */
  equalsByBasis(other: PublicationLocator): boolean {
    return this.compareBasisTo(other) === 0
  }

  follows(other: PublicationLocator): boolean {
    return this.compareTo(other) > 0
  }

  precedes(other: PublicationLocator): boolean {
    return this.compareTo(other) < 0
  }

  serialize(): string {
    return serialize(this)
  }

  toJSON(): string {
    return this.serialize()
  }

  toString(): string {
    return `${this.kind}[${this.serialize()}]`
  }
}

export class PublicationStartLocator extends PublicationLocator {
  constructor() {
    super()
    Object.freeze(this)
  }

  override get kind(): 'PublicationStartLocator' {
    return 'PublicationStartLocator'
  }

  override compareTo(other: PublicationLocator): number {
    return other instanceof PublicationStartLocator ? 0 : -1
  }

  override compareBasisTo(other: PublicationLocator): number {
    return this.compareTo(other)
  }
}

export class PublicationEndLocator extends PublicationLocator {
  constructor() {
    super()
    Object.freeze(this)
  }

  override get kind(): 'PublicationEndLocator' {
    return 'PublicationEndLocator'
  }

  override compareTo(other: PublicationLocator): number {
    return other instanceof PublicationEndLocator ? 0 : 1
  }

  override compareBasisTo(other: PublicationLocator): number {
    return this.compareTo(other)
  }
}

/** A paragraph. Its id consists of a number and an optional suffix: "12a" has the number 12 and the suffix "a". */
export class ParagraphLocator extends PublicationLocator {
  readonly _paragraphNumber: number
  readonly _paragraphSuffix: string
  readonly paragraphId: string
  readonly prefixedParagraphId: string

  constructor(id: string | number) {
    super()
    const match = PARAGRAPH_ID.exec(String(id))
    if (!match) throw new Error(`Paragraph ID (${id}) does not match pattern ${PARAGRAPH_ID.source}`)
    this._paragraphNumber = Number(match[1])
    this._paragraphSuffix = match[2] ?? ''
    this.paragraphId = `${this._paragraphNumber}${this._paragraphSuffix}`
    this.prefixedParagraphId = `para_${this.paragraphId}`
    // A subclass still has to set its own field, and then freezes the locator itself.
    if (new.target === ParagraphLocator) Object.freeze(this)
  }

  override get kind(): PointKind {
    return 'ParagraphLocator'
  }

  override compareTo(other: PublicationLocator): number {
    if (isExactly(other, ParagraphLocator)) return this.compareBasisTo(other)
    // All other classes can compare themselves with a paragraph.
    return negate(other.compareTo(this))
  }

  override compareBasisTo(other: PublicationLocator): number {
    if (!(other instanceof ParagraphLocator)) return negate(other.compareBasisTo(this))
    return (
      this._paragraphNumber - other._paragraphNumber ||
      suffixOrder.compare(this._paragraphSuffix, other._paragraphSuffix)
    )
  }
}

/** The place of a paragraph's text among the indexes of `ParagraphIndexedLocator`. */
const TEXT_INDEX = 0

/** A position before (negative index) or after (positive index) all text of a paragraph. */
export class ParagraphIndexedLocator extends ParagraphLocator {
  readonly index: number

  constructor(id: string | number, index: string | number) {
    const value = Number(index)
    if (!(value < 0 || value > 0)) {
      const given = JSON.stringify(index)
      throw new Error(`Paragraph index (${given}) should be numeric, either less than or greater than zero`)
    }
    super(id)
    this.index = value
    if (new.target === ParagraphIndexedLocator) Object.freeze(this)
  }

  override get kind(): 'ParagraphIndexedLocator' {
    return 'ParagraphIndexedLocator'
  }

  /** Throws an error for a range. Use the range's own `compareTo` instead. */
  override compareTo(other: PublicationLocator): number {
    const basis = this.compareBasisTo(other)
    if (basis !== 0) return basis
    const otherIndex = other instanceof ParagraphIndexedLocator ? other.index : TEXT_INDEX
    return this.index - otherIndex
  }
}

/** A position in a paragraph. `logicalCharOffset` is the number of characters before it, without white space. */
export class InTextLocator extends ParagraphLocator {
  readonly logicalCharOffset: number

  constructor(id: string | number, offset: string | number) {
    const value = Number(offset)
    if (!(value >= 0)) {
      throw new Error('Logical character offset should be a number, equal or greater than 0')
    }
    super(id)
    this.logicalCharOffset = value
    if (new.target === InTextLocator) Object.freeze(this)
  }

  override get kind(): 'InTextLocator' {
    return 'InTextLocator'
  }

  override compareTo(other: PublicationLocator): number {
    if (other instanceof InTextLocator) {
      return this.compareBasisTo(other) || this.logicalCharOffset - other.logicalCharOffset
    }
    // A paragraph equals every position in its text.
    if (isExactly(other, ParagraphLocator)) return this.compareBasisTo(other)
    // All other classes can compare themselves with a position in the text.
    return negate(other.compareTo(this))
  }
}

/** A range between any two positions. */
export class RangeLocator extends PublicationLocator {
  readonly startLocator: PublicationLocator
  readonly endLocator: PublicationLocator

  constructor(start: PublicationLocator, end: PublicationLocator) {
    super()
    if (end.precedes(start)) {
      throw new Error(`Incorrect RangeLocator: end ${end} should never precede start ${start}`)
    }
    this.startLocator = start
    this.endLocator = end
    Object.freeze(this)
  }

  override get kind(): RangeKind {
    return 'RangeLocator'
  }

  /** A range equals every position that it contains. Two ranges are compared by their starts, then by their ends. */
  override compareTo(other: PublicationLocator): number {
    if (other instanceof RangeLocator) {
      return this.startLocator.compareTo(other.startLocator) || this.endLocator.compareTo(other.endLocator)
    }
    if (this.startLocator.follows(other)) return 1
    return this.endLocator.precedes(other) ? -1 : 0
  }

  /** Returns whether a position is in this range, or whether another range overlaps or touches it. */
  contains(other: PublicationLocator): boolean {
    return !this.startLocator.follows(other) && !this.endLocator.precedes(other)
  }

  startsFrom(other: PublicationLocator): boolean {
    return this.startLocator.equals(other)
  }

  endsWith(other: PublicationLocator): boolean {
    return this.endLocator.equals(other)
  }

  isCollapsed(): boolean {
    return this.startLocator.equals(this.endLocator)
  }
}

/** A range between two positions in text, possibly of different paragraphs. */
export class InTextRangeLocator extends RangeLocator {
  declare readonly startLocator: InTextLocator
  declare readonly endLocator: InTextLocator

  constructor(start: PublicationLocator, end: PublicationLocator) {
    if (!isExactly(start, InTextLocator)) {
      throw new Error(`${start.kind} should not be used to start InTextRangeLocator`)
    }
    if (!isExactly(end, InTextLocator)) {
      throw new Error(`${end.kind} should not be used to end InTextRangeLocator`)
    }
    super(start, end)
  }

  override get kind(): 'InTextRangeLocator' {
    return 'InTextRangeLocator'
  }
}

/**
 * Converts a locator to text:
 *
 * - "" and "-" are the start and the end of the publication.
 * - "12" is a paragraph.
 * - "12.7" is a position in the text of a paragraph.
 * - "12_-1" and "12_1" are positions before and after the text of a paragraph.
 * - "12.7.9" is a range in one paragraph, from offset 7 to 9.
 * - "12.7--13.2" is a range between any two of these positions.
 */
export function serialize(locator: PublicationLocator): string {
  if (isExactly(locator, PublicationStartLocator)) return ''
  if (isExactly(locator, PublicationEndLocator)) return '-'
  if (isExactly(locator, ParagraphLocator)) return locator.paragraphId
  if (isExactly(locator, ParagraphIndexedLocator)) return `${locator.paragraphId}_${locator.index}`
  if (isExactly(locator, InTextLocator)) return `${locator.paragraphId}.${locator.logicalCharOffset}`
  if (isExactly(locator, InTextRangeLocator) && locator.startLocator.equalsByBasis(locator.endLocator)) {
    return `${serialize(locator.startLocator)}.${locator.endLocator.logicalCharOffset}`
  }
  if (isExactly(locator, RangeLocator) || isExactly(locator, InTextRangeLocator)) {
    return `${serialize(locator.startLocator)}--${serialize(locator.endLocator)}`
  }
  // Only a class that is not defined in this file can get here. It can have inherited `kind` from another class, so the
  // message must not contain that.
  throw new Error(
    `Attempt to serialize ${locator.kind === 'PublicationLocator' ? locator.kind : 'unknown Locator'}`,
  )
}

const createRangeLocator = (start: PublicationLocator, end: PublicationLocator): RangeLocator =>
  isExactly(start, InTextLocator) && isExactly(end, InTextLocator)
    ? new InTextRangeLocator(start, end)
    : new RangeLocator(start, end)

/** Splits a text at the first separator. */
function splitOnce(text: string, separator: string): [string, string] {
  const index = text.indexOf(separator)
  return [text.slice(0, index), text.slice(index + separator.length)]
}

/**
 * Converts text to a locator. Throws an error if it is damaged. The text can be in quotation marks, which
 * `JSON.stringify` adds, but not if it is the start or the end of the publication.
 */
export function deserialize(text: string): PublicationLocator {
  if (text === '') return new PublicationStartLocator()
  if (text === '-') return new PublicationEndLocator()
  const isQuoted = text.length > 1 && text.startsWith('"') && text.endsWith('"')
  const unquoted = isQuoted ? text.slice(1, -1) : text
  if (unquoted.includes('--')) {
    const [start, end] = splitOnce(unquoted, '--')
    return createRangeLocator(deserialize(start), deserialize(end))
  }
  if (unquoted.includes('_')) return new ParagraphIndexedLocator(...splitOnce(unquoted, '_'))
  if (!unquoted.includes('.')) return new ParagraphLocator(unquoted)
  // One offset is a position, such as "12.7". Two offsets are a range in one paragraph, such as "12.7.9".
  const [id, offsets] = splitOnce(unquoted, '.')
  const separator = offsets.lastIndexOf('.')
  const isSingleOffset = separator < 0
  if (isSingleOffset) return new InTextLocator(id, offsets)
  const start = new InTextLocator(id, offsets.slice(0, separator))
  const end = new InTextLocator(id, offsets.slice(separator + 1))
  return new InTextRangeLocator(start, end)
}

/**
 * Returns the parts that are only in the first range, and those that are only in the second. Returns null for equal
 * ranges. Ranges that only touch do not overlap, so both are returned whole. That includes two equal empty ranges.
 */
export function getRangeDifference(
  a: RangeLocator,
  b: RangeLocator,
): [onlyA: RangeLocator[], onlyB: RangeLocator[]] | null {
  const doOverlap = a.endLocator.follows(b.startLocator) && b.endLocator.follows(a.startLocator)
  if (!doOverlap) return [[a], [b]]
  const onlyA: RangeLocator[] = []
  const onlyB: RangeLocator[] = []
  const startOrder = a.startLocator.compareTo(b.startLocator)
  if (startOrder < 0) onlyA.push(createRangeLocator(a.startLocator, b.startLocator))
  if (startOrder > 0) onlyB.push(createRangeLocator(b.startLocator, a.startLocator))
  const endOrder = a.endLocator.compareTo(b.endLocator)
  if (endOrder < 0) onlyB.push(createRangeLocator(a.endLocator, b.endLocator))
  if (endOrder > 0) onlyA.push(createRangeLocator(b.endLocator, a.endLocator))
  return onlyA.length || onlyB.length ? [onlyA, onlyB] : null
}
