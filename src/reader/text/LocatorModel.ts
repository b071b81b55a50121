type PointKind = 'ParagraphLocator' | 'ParagraphIndexedLocator' | 'InTextLocator'
type RangeKind = 'RangeLocator' | 'InTextRangeLocator'
type LocatorKind =
  'PublicationLocator' | 'PublicationStartLocator' | 'PublicationEndLocator' | PointKind | RangeKind

const PARAGRAPH_ID = /^\D*(\d+)(\D*)$/
const suffixOrder = new Intl.Collator('en')

/** A zero result keeps its sign, so that it stays equal to a plain 0. */
const negated = (order: number): number => (order === 0 ? 0 : -order)

const isExactly = <T extends PublicationLocator>(
  locator: PublicationLocator,
  kind: new (...args: never[]) => T,
): locator is T => locator.constructor === kind

/** A position in a publication. Locators are stored, sent and compared, and never change once made. */
export abstract class PublicationLocator {
  /** Class names are shortened in the built application, hence a constant of each class. */
  get kind(): LocatorKind {
    return 'PublicationLocator'
  }

  compareTo(_other: PublicationLocator): number {
    throw new Error(`${this.kind}: comparison algorithm must be implemented by subclass`)
  }

  /** Compares paragraphs only. */
  compareBasisTo(_other: PublicationLocator): number {
    throw new Error(`${this.kind}: basis comparison algorithm must be implemented by subclass`)
  }

  /** Overlap rather than identity: a paragraph equals every position in it, a range every point it holds. */
  equals(other: PublicationLocator): boolean {
    return this.compareTo(other) === 0
  }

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
    if (new.target === ParagraphLocator) Object.freeze(this)
  }

  override get kind(): PointKind {
    return 'ParagraphLocator'
  }

  override compareTo(other: PublicationLocator): number {
    return isExactly(other, ParagraphLocator) ? this.compareBasisTo(other) : negated(other.compareTo(this))
  }

  override compareBasisTo(other: PublicationLocator): number {
    if (!(other instanceof ParagraphLocator)) return negated(other.compareBasisTo(this))
    return (
      this._paragraphNumber - other._paragraphNumber ||
      suffixOrder.compare(this._paragraphSuffix, other._paragraphSuffix)
    )
  }
}

/** Stands before (negative index) or after (positive index) every position of its paragraph. */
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

  override compareTo(other: PublicationLocator): number {
    const basis = this.compareBasisTo(other)
    if (basis !== 0) return basis
    return other instanceof ParagraphIndexedLocator ? this.index - other.index : this.index
  }
}

/** A stable offset in a paragraph: the number of non-whitespace characters before the position. */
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
    return isExactly(other, ParagraphLocator) ? this.compareBasisTo(other) : negated(other.compareTo(this))
  }
}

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

  override compareTo(other: PublicationLocator): number {
    if (other instanceof RangeLocator) {
      return this.startLocator.compareTo(other.startLocator) || this.endLocator.compareTo(other.endLocator)
    }
    if (this.startLocator.follows(other)) return 1
    return this.endLocator.precedes(other) ? -1 : 0
  }

  /** For another range: whether they share a position, touching ends included. */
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
  throw new Error(
    `Attempt to serialize ${locator.kind === 'PublicationLocator' ? locator.kind : 'unknown Locator'}`,
  )
}

const rangeBetween = (start: PublicationLocator, end: PublicationLocator): RangeLocator =>
  isExactly(start, InTextLocator) && isExactly(end, InTextLocator)
    ? new InTextRangeLocator(start, end)
    : new RangeLocator(start, end)

/** Splits at the first separator. */
function halves(text: string, separator: string): [string, string] {
  const at = text.indexOf(separator)
  return [text.slice(0, at), text.slice(at + separator.length)]
}

export function deserialize(text: string): PublicationLocator {
  if (text === '') return new PublicationStartLocator()
  if (text === '-') return new PublicationEndLocator()
  const form = text.length > 1 && text.startsWith('"') && text.endsWith('"') ? text.slice(1, -1) : text
  if (form.includes('--')) {
    const [start, end] = halves(form, '--')
    return rangeBetween(deserialize(start), deserialize(end))
  }
  if (form.includes('_')) return new ParagraphIndexedLocator(...halves(form, '_'))
  if (!form.includes('.')) return new ParagraphLocator(form)
  const [id, offsets] = halves(form, '.')
  const lastDot = offsets.lastIndexOf('.')
  if (lastDot < 0) return new InTextLocator(id, offsets)
  return new InTextRangeLocator(
    new InTextLocator(id, offsets.slice(0, lastDot)),
    new InTextLocator(id, offsets.slice(lastDot + 1)),
  )
}

/** What only the first range covers and what only the second one covers; null when they cover the same. */
export function getRangeDifference(
  a: RangeLocator,
  b: RangeLocator,
): [RangeLocator[], RangeLocator[]] | null {
  if (!a.endLocator.follows(b.startLocator) || !b.endLocator.follows(a.startLocator)) return [[a], [b]]
  const onlyA: RangeLocator[] = []
  const onlyB: RangeLocator[] = []
  const startOrder = a.startLocator.compareTo(b.startLocator)
  if (startOrder < 0) onlyA.push(rangeBetween(a.startLocator, b.startLocator))
  if (startOrder > 0) onlyB.push(rangeBetween(b.startLocator, a.startLocator))
  const endOrder = a.endLocator.compareTo(b.endLocator)
  if (endOrder < 0) onlyB.push(rangeBetween(a.endLocator, b.endLocator))
  if (endOrder > 0) onlyA.push(rangeBetween(b.endLocator, a.endLocator))
  return onlyA.length || onlyB.length ? [onlyA, onlyB] : null
}
