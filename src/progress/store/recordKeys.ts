import { markRaw } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/readerStore'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import type { ReadingRecord } from '@/progress/record/ReadingRecord'
import type { StoredPosition } from '@/progress/record/StoredPosition'
import { getOpeningLocators, type ReadingPosition } from '@/progress/store/getOpeningLocators'
import { getRecordTools } from '@/progress/store/loadRecordTools'
import type { BookReference, ProgressState, PublicationReference } from '@/progress/store/ProgressState'
import { isInsideArea } from '@/progress/store/readingAreaKeys'
import {
  deserialize,
  type InTextLocator,
  type InTextRangeLocator,
  type PublicationLocator,
  PublicationStartLocator,
  RangeLocator,
} from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

/** A range that the user has just read or heard. */
export interface AddedRange extends PublicationReference {
  /** The end of the new range: how far the user has read or listened. */
  tracker: { position: InTextLocator }
  newRange: ProgressRange
  wordsCount: number
}

/** An earlier reading position as the progress toolbar shows it. */
interface PreviousPositionView {
  key: string
  range: InTextRangeLocator
  /** Its distance from the beginning of the book as a CSS percentage, such as "12.5%". */
  left: string
}

const logger = getLogger('ProgressStore')
const NO_PARAGRAPHS: ExtraContentFields = Object.freeze({})

const findRecord = ({ progressData }: ProgressState, publicationId: string): ReadingRecord | undefined =>
  progressData[publicationId]?.record

/** If a stored locator can't be parsed, for example because a newer version wrote it, it counts as the book's start. */
function parseLocator(text?: string): PublicationLocator {
  try {
    return deserialize(text ?? '')
  } catch (error) {
    logger.warn(`A stored position cannot be read: ${text} ${error}`)
    return new PublicationStartLocator()
  }
}

export function parsePosition(position?: Partial<StoredPosition>): ReadingPosition {
  const readingArea = parseLocator(position?.readingArea)
  return {
    audioLocator: parseLocator(position?.audioCurrentLocator),
    readingLocator: parseLocator(position?.readingCurrentLocator),
    readingArea: readingArea instanceof RangeLocator ? readingArea : null,
  }
}

/**
 * Stores the record of a publication. This must be repeated after its ranges have changed: the record is not reactive,
 * and only the new object around it makes Vue update what depends on them. It is not repeated when only the position
 * has changed, which happens with each word. Nothing on the page depends on that.
 */
const setRecord = (state: ProgressState, publicationId: string, record: ReadingRecord): void => {
  state.progressData[publicationId] = { record }
}

/** Returns undefined only if the reader was never opened, because the class of the record is loaded with the reader. */
function getOrCreateRecord(state: ProgressState, publicationId: string): ReadingRecord | undefined {
  const tools = getRecordTools()
  if (!state.progressData[publicationId] && tools) {
    setRecord(state, publicationId, new tools.ReadingRecord())
  }
  return findRecord(state, publicationId)
}

type LocatorUpdate = BookReference & { currentLocator: string }

/** The progress in single publications. */
export const recordGetters = {
  /** The type of the publication is ignored here and below, because only books have a record. */
  isReadParagraph:
    (state: ProgressState) =>
    (_type: string, publicationId: string, paraId: string): boolean =>
      findRecord(state, publicationId)?.isParagraphRead(paraId) ?? false,
  /** Returns whether the user has read the whole text of the chapter that starts at `paraId`. */
  isReadChapter:
    (_state: ProgressState, store: ReadStore) =>
    ({ bookId, paraId }: { bookId: string; paraId: string }): boolean => {
      const { getters } = store
      const toc = getters['PublicationStore/getMeta'](bookId)?.toc
      const chapterIndex = toc?.findIndex(({ id }) => id === paraId) ?? -1
      if (!toc || chapterIndex < 0) return false
      const level = toc[chapterIndex]?.indentation ?? 0
      // The chapter ends at the next entry of the same or a deeper level, which can be its own first subchapter. An
      // entry of a higher level does not end it.
      const nextChapter = toc.slice(chapterIndex + 1).find(({ indentation = 0 }) => indentation >= level)
      const lastParaId = nextChapter?.id ?? getters['BookStore/getLastContentParagraph']() ?? paraId
      return getters['BookStore/getParagraphsRange'](paraId, lastParaId)
        .filter(({ id, words }) => words > 0 && id !== nextChapter?.id)
        .every(({ id }) => getters['ProgressStore/isReadParagraph']('Book', bookId, id))
    },
  isEmptyReadingPosition:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): boolean =>
      findRecord(state, publicationId)?.isEmpty ?? true,
  /** Returns all ranges as they are stored, including those from before a reset. */
  getCurrentProgressRanges:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): { range: string }[] =>
      findRecord(state, publicationId)?.toProgressData().ranges ?? [],
  /** Returns the parts of the book that count as read. */
  getMergedCurrentRanges:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): ProgressRange[] =>
      findRecord(state, publicationId)?.getMergedRanges(
        state.extraContentFields[publicationId] ?? NO_PARAGRAPHS,
      ) ?? [],
  getExtraContentFields:
    ({ extraContentFields }: ProgressState) =>
    ({ publicationId }: { publicationId: string }): ExtraContentFields | undefined =>
      extraContentFields[publicationId],
  getPreviousPositions:
    (state: ProgressState) =>
    ({ publicationId }: { publicationId: string }): PreviousPositionView[] => {
      const paragraphs = state.extraContentFields[publicationId]
      const positions =
        (paragraphs && findRecord(state, publicationId)?.getPreviousPositions(paragraphs)) ?? []
      return positions.map(({ range, date }, index) => ({
        key: `${date}_${index}`,
        range,
        left: `${paragraphs?.[range.endLocator.prefixedParagraphId]?.position ?? 0}%`,
      }))
    },
  getCurrentReadingPosition:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): ReadingPosition =>
      parsePosition(findRecord(state, publicationId)?.position),
  getCurrentAudioPosition:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): PublicationLocator =>
      parseLocator(findRecord(state, publicationId)?.audioCurrentLocator),
  isLastReadingPositionInsideReadingArea:
    (state: ProgressState) =>
    (publicationId: string, _type: string): boolean => {
      const { openLocator } = getOpeningLocators(parsePosition(findRecord(state, publicationId)?.position))
      return openLocator !== null && isInsideArea(state.readingArea, deserialize(openLocator))
    },
  getTodayReadWords:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): number =>
      findRecord(state, publicationId)?.wordsReadToday ?? 0,
}

export const recordMutations = {
  setPublicationProgress(
    state: ProgressState,
    { publicationId, publicationProgress }: PublicationReference & { publicationProgress: ReadingRecord },
  ): void {
    const current = findRecord(state, publicationId)
    const isNewRevision =
      current && current !== publicationProgress && current.revision !== publicationProgress.revision
    if (isNewRevision) {
      // The current record also contains what was read in the meantime, so it is not replaced.
      current.mergeProgress({
        ...publicationProgress.toProgressData(),
        modifiedAt: publicationProgress.modifiedAt,
      })
    }
    setRecord(state, publicationId, current ?? publicationProgress)
  },
  setReadingCurrentLocator(state: ProgressState, { bookId, currentLocator }: LocatorUpdate): void {
    const record = getOrCreateRecord(state, bookId)
    // This position is estimated, and also changes while a page is only left open. So unlike the audio position, it
    // does not count as a move of the user.
    if (record) record.readingCurrentLocator = currentLocator
  },
  setAudioCurrentLocator(state: ProgressState, { bookId, currentLocator }: LocatorUpdate): void {
    getOrCreateRecord(state, bookId)?.setAudioPosition(currentLocator)
  },
  setReadingAreaLocator(
    state: ProgressState,
    {
      bookId,
      readingArea,
      lastVisibleArea,
    }: BookReference & { readingArea: string; lastVisibleArea?: string },
  ): void {
    getOrCreateRecord(state, bookId)?.setReadingArea(readingArea, lastVisibleArea)
  },
  updateUserActivityTracker(
    state: ProgressState,
    { publicationId, tracker, newRange, wordsCount }: AddedRange,
  ): void {
    const { readingArea } = state
    // Without a reading area, no text is visible. If there is a record, the user is listening while they see only the
    // book header. If there is none, they have left the reader, and no record must be created.
    const record = readingArea ? getOrCreateRecord(state, publicationId) : findRecord(state, publicationId)
    if (!record) return
    record.addRange(tracker.position, newRange, wordsCount, state.extraContentFields[publicationId])
    record.readingArea ||= readingArea?.serialize() ?? ''
    setRecord(state, publicationId, record)
  },
  clearPublicationProgress(state: ProgressState, { bookId }: BookReference): void {
    const record = findRecord(state, bookId)
    if (!record) return
    record.reset()
    setRecord(state, bookId, record)
  },
  /** Does nothing if a record was already remembered, even if `forgetOpenedRecord` has removed it since. */
  rememberOpenedRecord(state: ProgressState, publicationId: string): void {
    const record = findRecord(state, publicationId)
    if (!record || state.openedRecord !== undefined) return
    const { readingArea, revision, modifiedAt, placeAt } = record
    state.openedRecord = markRaw({ publicationId, readingArea, revision, modifiedAt, placeAt })
  },
  forgetOpenedRecord(state: ProgressState): void {
    state.openedRecord = null
  },
  setExtraContentFields(
    state: ProgressState,
    { publicationId, extraContentFields }: { publicationId: string; extraContentFields: ExtraContentFields },
  ): void {
    state.extraContentFields[publicationId] = extraContentFields
  },
}
