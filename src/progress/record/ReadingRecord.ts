import { isEqual, sortBy } from 'es-toolkit'
import { markRaw } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { getPlaceTime } from '@/data/documents/getPlaceTime'
import { getWordsDay } from '@/data/documents/getWordsDay'
import { joinDayWords, joinRanges } from '@/data/documents/joinBookProgress'
import { laterThan } from '@/data/documents/laterThan'
import type { BookProgressDocument, StoredProgressRange } from '@/data/documents/UserDocuments'
import { getAreaStart } from '@/progress/record/getAreaStart'
import { mergeAdjacentRanges } from '@/progress/record/mergeAdjacentRanges'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import {
  fillShortParagraphGaps,
  isFarFromPosition,
  selectPreviousPositions,
} from '@/progress/record/positionsInBook'
import type { ReadingPlace } from '@/progress/record/ReadingPlace'
import { deserialize, type InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

/** As it goes to the records and comes back from them. */
export type ProgressData = Partial<Omit<BookProgressDocument, '_id' | 'type'>> & {
  userMovingHistory?: string[]
}

type DatedPlace = Partial<ReadingPlace> & Parameters<typeof getPlaceTime>[0]

/** About the length of a range's text. */
const RANGE_SIZE = 105
const LARGE = 32_000

const logger = getLogger('ProgressStore')

function readRange({ range, ...fields }: StoredProgressRange): ProgressRange | undefined {
  try {
    const locator = deserialize(range)
    if (locator instanceof InTextRangeLocator) return { ...fields, range: locator } as ProgressRange
    throw new Error('It is no range in the text')
  } catch (error) {
    logger.error(`Find invalid progress range ${range} ${error}`)
    return undefined
  }
}

const storeRange = ({ range, ...fields }: ProgressRange): StoredProgressRange => ({
  range: range.serialize(),
  ...fields,
})

/**
 * What the user has read of one book. The ranges of a long book are some thousand, and each spoken word asks whether
 * its paragraph is read: they stay parsed, by paragraph, and Vue does not look at them.
 */
export class ReadingRecord implements ReadingPlace {
  readingCurrentLocator = ''
  audioCurrentLocator = ''
  readingArea = ''
  /** When the reader went to his place; 0 while he has only been shown one. */
  placeAt = 0
  /** The revision that is known here, empty when nothing is stored. */
  revision = ''
  modifiedAt = 0
  /** Grows with what is read, so that a save knows what came after it. */
  version = 0
  private storedVersion = 0
  private storedPlace?: ReadingPlace
  private userMovingHistory: string[] = []
  private days: BookProgressDocument['studyItemWordsCountByDates'] = {}
  /** By the paragraph in which they start; those from before a reset stay, so that no other device brings them back. */
  private readonly ranges = new Map<string, ProgressRange[]>()
  private rangesCount = 0
  private oldest?: ProgressRange
  private previous?: ProgressRange[]
  /** The newest range that changed the previous positions. */
  private lastFar?: ProgressRange

  constructor(stored?: ProgressData | null) {
    markRaw(this)
    if (!stored || !Object.keys(stored).length) return
    this.setPlace(stored)
    this.userMovingHistory = stored.userMovingHistory ?? []
    this.days = { ...stored.studyItemWordsCountByDates }
    this.setRanges(stored.ranges)
    this.setStored(stored)
  }

  get isLarge(): boolean {
    return this.rangesCount * RANGE_SIZE > LARGE
  }

  get isEmpty(): boolean {
    return !this.hasPlace && !this.listRanges().length
  }

  get hasPlace(): boolean {
    return Boolean(this.readingCurrentLocator || this.audioCurrentLocator || this.readingArea)
  }

  get todayWords(): number {
    return this.days[getWordsDay(Date.now())]?.wordsCount ?? 0
  }

  get place(): ReadingPlace {
    const { readingCurrentLocator, audioCurrentLocator, readingArea } = this
    return { readingArea, audioCurrentLocator, readingCurrentLocator }
  }

  /** Whether there is anything to save: a page that was only left open must not bring back an older place. */
  get isChanged(): boolean {
    return this.version !== this.storedVersion || !isEqual(this.place, this.storedPlace)
  }

  setPlace(place: DatedPlace, placeAt = getPlaceTime(place)): void {
    const { readingCurrentLocator, audioCurrentLocator, readingArea } = place
    this.placeAt = placeAt
    this.readingCurrentLocator = readingCurrentLocator || ''
    this.audioCurrentLocator = audioCurrentLocator || ''
    this.readingArea = readingArea || ''
  }

  /** More or less can be seen from the same line on, on another screen. */
  goTo(readingArea: string, shownArea = ''): void {
    // A record that begins while he reads, as after a sign-in, has no place yet.
    const from = this.readingArea || shownArea
    const isMoved = from && getAreaStart(readingArea) !== getAreaStart(from)
    if (isMoved) this.placeAt = laterThan(this.placeAt)
    this.readingArea = readingArea
  }

  listenTo(audioCurrentLocator: string): void {
    this.audioCurrentLocator = audioCurrentLocator
    this.placeAt = laterThan(this.placeAt)
  }

  isRead(paraId: string): boolean {
    return this.ranges.get(paraId)?.some(({ ignore }) => !ignore) ?? false
  }

  /** What counts as read, in the order of the book. */
  listRanges(): ProgressRange[] {
    return this.listAllRanges().filter(({ ignore }) => !ignore)
  }

  /** A paragraph that was read in silence takes the new range in place of the old one. */
  add(
    position: InTextLocator,
    range: ProgressRange,
    wordsCount: number,
    fields: ExtraContentFields = {},
  ): void {
    const added = { ...range, ignore: false, wordsCount }
    this.version += 1
    const { prefixedParagraphId: paraId } = range.range.startLocator
    const known = this.ranges.get(paraId) ?? []
    const replaced = known.findIndex(
      (other) =>
        !other.ignore &&
        other.type === 'reading' &&
        !other.range.startLocator.follows(position) &&
        other.range.endLocator.equalsByBasis(position),
    )
    this.ranges.set(paraId, replaced < 0 ? [...known, added] : known.with(replaced, added))
    if (replaced < 0) this.rangesCount += 1
    const day = getWordsDay(Date.now())
    this.days = { ...this.days, [day]: { wordsCount: (this.days[day]?.wordsCount ?? 0) + wordsCount } }
    if (this.oldest && this.oldest === known[replaced]) this.oldest = sortBy(this.listRanges(), ['date'])[0]
    this.oldest ??= added
    if (!isFarFromPosition(fields, added, this.oldest)) return
    this.lastFar = added
    this.previous = undefined
  }

  /** Earlier reading positions, away from the newest one. */
  getPrevious(fields: ExtraContentFields): ProgressRange[] {
    this.previous ??= this.findPrevious(fields)
    return this.previous
  }

  getMerged(fields: ExtraContentFields): ProgressRange[] {
    return mergeAdjacentRanges(fillShortParagraphGaps(this.listRanges(), fields))
  }

  /** Takes in what is stored elsewhere; a place to which the user has gone here since stays. */
  join(stored: ProgressData): void {
    const mine = this.build()
    const ranges = stored.ranges ?? []
    if (!isEqual(ranges, mine.ranges)) {
      this.setRanges(joinRanges(mine.ranges, ranges))
      // The sums are made with the next save.
      this.version += 1
    }
    this.days = joinDayWords(
      { ranges: mine.ranges, days: mine.studyItemWordsCountByDates },
      { ranges, days: stored.studyItemWordsCountByDates ?? {} },
    )
    const hasStoredPlace = Boolean(stored.readingArea || stored.audioCurrentLocator)
    if (!this.hasPlace || (hasStoredPlace && getPlaceTime(stored) > this.placeAt)) {
      this.setPlace(stored)
    }
    this.setStored(stored)
  }

  /** After a save of that version: when nothing else has come in there is nothing to join. */
  acknowledge(version: number, sent: ProgressData, saved: ProgressData): void {
    this.storedVersion = version
    const isSame =
      isEqual(sent.studyItemWordsCountByDates, saved.studyItemWordsCountByDates) &&
      sent.ranges?.length === saved.ranges?.length &&
      sent.ranges?.every(({ range }, index) => range === saved.ranges?.[index]?.range)
    if (isSame) this.setStored(saved)
    else this.join(saved)
  }

  /** What was read today stays read today. */
  clear(): void {
    this.version += 1
    this.setPlace({}, laterThan(this.placeAt))
    this.userMovingHistory = []
    this.setRanges(this.build().ranges.map((range) => ({ ...range, ignore: true })))
  }

  build(): ProgressData & Required<Pick<ProgressData, 'ranges' | 'studyItemWordsCountByDates'>> {
    return {
      studyItemWordsCountByDates: this.days,
      ranges: this.listAllRanges().map(storeRange),
      userMovingHistory: this.userMovingHistory,
      readingCurrentLocator: this.readingCurrentLocator,
      audioCurrentLocator: this.audioCurrentLocator,
      readingArea: this.readingArea,
      placeAt: this.placeAt,
      _rev: this.revision,
    }
  }

  private listAllRanges(): ProgressRange[] {
    const paragraphs = sortBy(
      [...this.ranges.values()],
      [([first]) => first?.range.startLocator._paragraphNumber],
    )
    return paragraphs.flat()
  }

  private setStored({ _rev = '', modifiedAt = 0, ...stored }: ProgressData): void {
    const { readingArea = '', audioCurrentLocator = '', readingCurrentLocator = '' } = stored
    this.storedPlace = { readingArea, audioCurrentLocator, readingCurrentLocator }
    this.revision = _rev
    this.modifiedAt = modifiedAt
  }

  private setRanges(stored?: StoredProgressRange[]): void {
    if (!Array.isArray(stored))
      logger.error('Get error on validate progress error: there is no list of ranges')
    const ranges = Array.isArray(stored) ? stored.flatMap((range) => readRange(range) ?? []) : []
    this.ranges.clear()
    this.oldest = undefined
    for (const range of ranges) {
      const { prefixedParagraphId } = range.range.startLocator
      const known = this.ranges.get(prefixedParagraphId)
      if (known) known.push(range)
      else this.ranges.set(prefixedParagraphId, [range])
      if (!range.ignore && (!this.oldest || range.date < this.oldest.date)) this.oldest = range
    }
    this.rangesCount = ranges.length
    this.previous = undefined
    this.lastFar = undefined
  }

  private findPrevious(fields: ExtraContentFields): ProgressRange[] {
    const ranges = this.listRanges()
    const { lastFar } = this
    const counted = lastFar
      ? ranges.filter(({ date }) => date <= lastFar.date)
      : fillShortParagraphGaps(ranges, fields)
    return selectPreviousPositions(fields, sortBy(counted, ['date']))
  }
}
