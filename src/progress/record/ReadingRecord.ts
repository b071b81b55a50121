import { isEqual } from 'es-toolkit'
import { markRaw } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { getPositionTime } from '@/data/documents/getPositionTime'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import { mergeDayWordCounts, mergeProgressRanges } from '@/data/documents/mergeBookProgress'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { BookProgressDocument, StoredProgressRange } from '@/data/documents/UserDocuments'
import { getAreaStart } from '@/progress/record/getAreaStart'
import { mergeAdjacentRanges } from '@/progress/record/mergeAdjacentRanges'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import { fillShortParagraphGaps } from '@/progress/record/previousPositions'
import { ReadRanges } from '@/progress/record/ReadRanges'
import type { StoredPosition } from '@/progress/record/StoredPosition'
import { deserialize, type InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

/** The progress in one book as the "UserProgress" controller receives and returns it. */
export type ProgressData = Partial<Omit<BookProgressDocument, '_id' | 'type'>> & {
  userMovingHistory?: string[]
}

/** A stored position, with the fields from which `getPositionTime` reads when the user moved there. */
type TimedPosition = Partial<StoredPosition> & Parameters<typeof getPositionTime>[0]

/** Approximate length of a serialized range, in characters. */
const RANGE_LENGTH = 105
/** Records with more characters are saved less often. */
const LARGE_RECORD_LENGTH = 32_000

const logger = getLogger('ProgressStore')

function parseRange({ range, ...fields }: StoredProgressRange): ProgressRange | undefined {
  try {
    const locator = deserialize(range)
    if (locator instanceof InTextRangeLocator) return { ...fields, range: locator } as ProgressRange
    throw new Error('This locator is not a range in the text')
  } catch (error) {
    logger.error(`Find invalid progress range ${range} ${error}`)
    return undefined
  }
}

/** Returns the ranges that can be parsed. */
function parseRanges(stored?: StoredProgressRange[]): ProgressRange[] {
  if (Array.isArray(stored)) return stored.flatMap((range) => parseRange(range) ?? [])
  logger.error('Get error on validate progress error: there is no list of ranges')
  return []
}

const serializeRange = ({ range, ...fields }: ProgressRange): StoredProgressRange => ({
  range: range.serialize(),
  ...fields,
})

/**
 * The user's position in one book and the ranges that they have read or heard. `ProgressStore` changes the record while
 * the user reads, and `progressStorage` loads and saves it. It is not reactive, because a long book has thousands of
 * ranges.
 */
export class ReadingRecord implements StoredPosition {
  readingCurrentLocator = ''
  audioCurrentLocator = ''
  readingArea = ''
  /** Time of the user's last move to another position, in ms. Opening the book is not a move: a new record keeps 0. */
  placeAt = 0
  /** Revision of the stored document that this record is based on; empty if there is none. */
  revision = ''
  /** When the stored document was last changed, in ms. */
  modifiedAt = 0
  /** Grows with every change of the ranges, so that changes made during a save are noticed. */
  version = 0
  private savedVersion = 0
  private savedPosition?: StoredPosition
  /** This application does not use it, but must send it back unchanged. */
  private userMovingHistory: string[] = []
  private wordsByDay: BookProgressDocument['studyItemWordsCountByDates'] = {}
  /** A reset only marks the ranges with `ignore`: if they were deleted, another device would bring them back. */
  private readonly ranges = new ReadRanges()

  constructor(stored?: ProgressData | null) {
    markRaw(this)
    if (!stored || !Object.keys(stored).length) return
    this.setPosition(stored)
    this.userMovingHistory = stored.userMovingHistory ?? []
    this.wordsByDay = { ...stored.studyItemWordsCountByDates }
    this.ranges.replaceAll(parseRanges(stored.ranges))
    this.setSavedState(stored)
  }

  get isLarge(): boolean {
    return this.ranges.count * RANGE_LENGTH > LARGE_RECORD_LENGTH
  }

  get isEmpty(): boolean {
    return !this.hasPosition && !this.ranges.listRead().length
  }

  get hasPosition(): boolean {
    return Boolean(this.readingCurrentLocator || this.audioCurrentLocator || this.readingArea)
  }

  get wordsReadToday(): number {
    return this.wordsByDay[getReadingDayKey(Date.now())]?.wordsCount ?? 0
  }

  get position(): StoredPosition {
    const { readingCurrentLocator, audioCurrentLocator, readingArea } = this
    return { readingArea, audioCurrentLocator, readingCurrentLocator }
  }

  /**
   * Whether something has changed since the last save. A page that was only left open must not save, because it would
   * overwrite a newer position from another device.
   */
  get hasUnsavedChanges(): boolean {
    return this.version !== this.savedVersion || !isEqual(this.position, this.savedPosition)
  }

  setPosition(position: TimedPosition, placeAt = getPositionTime(position)): void {
    const { readingCurrentLocator, audioCurrentLocator, readingArea } = position
    this.placeAt = placeAt
    this.readingCurrentLocator = readingCurrentLocator || ''
    this.audioCurrentLocator = audioCurrentLocator || ''
    this.readingArea = readingArea || ''
  }

  /**
   * Sets the reading area. This counts as a move to another position only if the area starts elsewhere: its end also
   * depends on the size of the screen. `lastVisibleArea` is the area that was visible before.
   */
  setReadingArea(readingArea: string, lastVisibleArea = ''): void {
    // A record that was created while the user was reading, for example after a sign-in, has no reading area yet. The
    // new area is then compared with what was visible before.
    const previousArea = this.readingArea || lastVisibleArea
    const isMove = previousArea && getAreaStart(readingArea) !== getAreaStart(previousArea)
    if (isMove) this.placeAt = getTimeAfter(this.placeAt)
    this.readingArea = readingArea
  }

  setAudioPosition(audioCurrentLocator: string): void {
    this.audioCurrentLocator = audioCurrentLocator
    this.placeAt = getTimeAfter(this.placeAt)
  }

  isParagraphRead(paraId: string): boolean {
    return this.ranges.isParagraphRead(paraId)
  }

  /**
   * Adds a range that was read or heard and ends at `position`. If there is a range of the same paragraph that was read
   * silently, the new range replaces it.
   */
  addRange(
    position: InTextLocator,
    range: ProgressRange,
    wordsCount: number,
    paragraphs: ExtraContentFields = {},
  ): void {
    this.version += 1
    this.ranges.add({ ...range, ignore: false, wordsCount }, position, paragraphs)
    const day = getReadingDayKey(Date.now())
    this.wordsByDay = {
      ...this.wordsByDay,
      [day]: { wordsCount: (this.wordsByDay[day]?.wordsCount ?? 0) + wordsCount },
    }
  }

  /** Returns up to two earlier reading positions, as chosen by `selectPreviousPositions`. */
  getPreviousPositions(paragraphs: ExtraContentFields): ProgressRange[] {
    return this.ranges.getPreviousPositions(paragraphs)
  }

  /** Returns the ranges that count as read, with adjacent ones merged. */
  getMergedRanges(paragraphs: ExtraContentFields): ProgressRange[] {
    return mergeAdjacentRanges(fillShortParagraphGaps(this.ranges.listRead(), paragraphs))
  }

  /** Adds stored progress to this record, for example from another device. Keeps the newer one of the two positions. */
  mergeProgress(stored: ProgressData): void {
    const current = this.toProgressData()
    const ranges = stored.ranges ?? []
    if (!isEqual(ranges, current.ranges)) {
      this.ranges.replaceAll(parseRanges(mergeProgressRanges(current.ranges, ranges)))
      // Counts as an unsaved change, because only the response to a save contains the totals of the merged ranges.
      this.version += 1
    }
    this.wordsByDay = mergeDayWordCounts(
      { ranges: current.ranges, days: current.studyItemWordsCountByDates },
      { ranges, days: stored.studyItemWordsCountByDates ?? {} },
    )
    const hasStoredPosition = Boolean(stored.readingArea || stored.audioCurrentLocator)
    const isStoredNewer = hasStoredPosition && getPositionTime(stored) > this.placeAt
    if (!this.hasPosition || isStoredNewer) this.setPosition(stored)
    this.setSavedState(stored)
  }

  /**
   * Handles the response to a save. `version` is the version that was sent. `saved` differs from `sent` if another
   * device has saved progress in the same book.
   */
  onSaved(version: number, sent: ProgressData, saved: ProgressData): void {
    this.savedVersion = version
    const isUnchanged =
      isEqual(sent.studyItemWordsCountByDates, saved.studyItemWordsCountByDates) &&
      sent.ranges?.length === saved.ranges?.length &&
      sent.ranges?.every(({ range }, index) => range === saved.ranges?.[index]?.range)
    if (isUnchanged) this.setSavedState(saved)
    else this.mergeProgress(saved)
  }

  /** Forgets what was read, but not how many words were read on each day. */
  reset(): void {
    this.version += 1
    this.setPosition({}, getTimeAfter(this.placeAt))
    this.userMovingHistory = []
    const ignoredRanges = this.toProgressData().ranges.map((range) => ({ ...range, ignore: true }))
    this.ranges.replaceAll(parseRanges(ignoredRanges))
  }

  toProgressData(): ProgressData & Required<Pick<ProgressData, 'ranges' | 'studyItemWordsCountByDates'>> {
    return {
      studyItemWordsCountByDates: this.wordsByDay,
      ranges: this.ranges.listAll().map(serializeRange),
      userMovingHistory: this.userMovingHistory,
      readingCurrentLocator: this.readingCurrentLocator,
      audioCurrentLocator: this.audioCurrentLocator,
      readingArea: this.readingArea,
      placeAt: this.placeAt,
      _rev: this.revision,
    }
  }

  /** Stores what was last loaded or saved, for `hasUnsavedChanges` and the next save. */
  private setSavedState({ _rev = '', modifiedAt = 0, ...stored }: ProgressData): void {
    const { readingArea = '', audioCurrentLocator = '', readingCurrentLocator = '' } = stored
    this.savedPosition = { readingArea, audioCurrentLocator, readingCurrentLocator }
    this.revision = _rev
    this.modifiedAt = modifiedAt
  }
}
