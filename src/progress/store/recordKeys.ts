import { markRaw } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/readerStore'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import type { ReadingPlace } from '@/progress/record/ReadingPlace'
import type { ReadingRecord } from '@/progress/record/ReadingRecord'
import { getRecordTools } from '@/progress/store/loadRecordTools'
import type { BookReference, ProgressState, PublicationReference } from '@/progress/store/ProgressState'
import { isInside } from '@/progress/store/readingAreaKeys'
import { type CurrentPosition, resolveOpenPlace } from '@/progress/store/resolveOpenPlace'
import {
  deserialize,
  type InTextLocator,
  type InTextRangeLocator,
  type PublicationLocator,
  PublicationStartLocator,
  RangeLocator,
} from '@/reader/text/LocatorModel'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'

export interface CreditedRange extends PublicationReference {
  /** What the reader or the narration has reached. */
  tracker: { position: InTextLocator }
  newRange: ProgressRange
  wordsCount: number
}

/** An earlier reading position. */
interface PreviousPositionView {
  key: string
  range: InTextRangeLocator
  /** In per cent of the book. */
  left: string
}

const logger = getLogger('ProgressStore')
const NO_FIELDS: ExtraContentFields = Object.freeze({})

const findRecord = ({ progressData }: ProgressState, publicationId: string): ReadingRecord | undefined =>
  progressData[publicationId]?.record

/** Stored texts come from other devices and versions too. */
function parse(text?: string): PublicationLocator {
  try {
    return deserialize(text ?? '')
  } catch (error) {
    logger.warn(`A stored position cannot be read: ${text} ${error}`)
    return new PublicationStartLocator()
  }
}

export function readPosition(place?: Partial<ReadingPlace>): CurrentPosition {
  const readingArea = parse(place?.readingArea)
  return {
    audioLocator: parse(place?.audioCurrentLocator),
    readingLocator: parse(place?.readingCurrentLocator),
    readingArea: readingArea instanceof RangeLocator ? readingArea : null,
  }
}

/** Whoever looks at the record sees that it has changed. */
const showChange = (state: ProgressState, publicationId: string, record: ReadingRecord): void => {
  state.progressData[publicationId] = { record }
}

function getOrCreateRecord(state: ProgressState, publicationId: string): ReadingRecord | undefined {
  const tools = getRecordTools()
  if (!state.progressData[publicationId] && tools) {
    showChange(state, publicationId, new tools.ReadingRecord())
  }
  return findRecord(state, publicationId)
}

type ReachedPlace = BookReference & { currentLocator: string }

/** What was read and heard of single publications. */
export const recordGetters = {
  isReadParagraph:
    (state: ProgressState) =>
    (_type: string, publicationId: string, paraId: string): boolean =>
      findRecord(state, publicationId)?.isRead(paraId) ?? false,
  isReadChapter:
    (_state: ProgressState, store: ReadStore) =>
    ({ bookId, paraId }: { bookId: string; paraId: string }): boolean => {
      const { getters } = store
      const toc = getters['PublicationStore/getMeta'](bookId)?.toc
      const first = toc?.findIndex(({ id }) => id === paraId) ?? -1
      if (!toc || first < 0) return false
      const level = toc[first]?.indentation ?? 0
      const end = toc.slice(first + 1).find(({ indentation = 0 }) => indentation >= level)
      const last = end?.id ?? getters['BookStore/getLastContentParagraph']() ?? paraId
      return getters['BookStore/getParagraphsRange'](paraId, last)
        .filter(({ id, words }) => words > 0 && id !== end?.id)
        .every(({ id }) => getters['ProgressStore/isReadParagraph']('Book', bookId, id))
    },
  isEmptyReadingPosition:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): boolean =>
      findRecord(state, publicationId)?.isEmpty ?? true,
  getCurrentProgressRanges:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): { range: string }[] =>
      findRecord(state, publicationId)?.build().ranges ?? [],
  getMergedCurrentRanges:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): ProgressRange[] =>
      findRecord(state, publicationId)?.getMerged(state.extraContentFields[publicationId] ?? NO_FIELDS) ?? [],
  getExtraContentFields:
    ({ extraContentFields }: ProgressState) =>
    ({ publicationId }: { publicationId: string }): ExtraContentFields | undefined =>
      extraContentFields[publicationId],
  getPreviousPositions:
    (state: ProgressState) =>
    ({ publicationId }: { publicationId: string }): PreviousPositionView[] => {
      const fields = state.extraContentFields[publicationId]
      const positions = (fields && findRecord(state, publicationId)?.getPrevious(fields)) ?? []
      return positions.map(({ range, date }, index) => ({
        key: `${date}_${index}`,
        range,
        left: `${fields?.[range.endLocator.prefixedParagraphId]?.position ?? 0}%`,
      }))
    },
  getCurrentReadingPosition:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): CurrentPosition =>
      readPosition(findRecord(state, publicationId)?.place),
  getCurrentAudioPosition:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): PublicationLocator =>
      parse(findRecord(state, publicationId)?.audioCurrentLocator),
  isLastReadingPositionInsideReadingArea:
    (state: ProgressState) =>
    (publicationId: string, _type: string): boolean => {
      const { openLocator } = resolveOpenPlace(readPosition(findRecord(state, publicationId)?.place))
      return openLocator !== null && isInside(state.readingArea, deserialize(openLocator))
    },
  getTodayReadWords:
    (state: ProgressState) =>
    ({ publicationId }: PublicationReference): number =>
      findRecord(state, publicationId)?.todayWords ?? 0,
}

export const recordMutations = {
  setPublicationProgress(
    state: ProgressState,
    { publicationId, publicationProgress }: PublicationReference & { publicationProgress: ReadingRecord },
  ): void {
    const known = findRecord(state, publicationId)
    const isNews = known && known !== publicationProgress && known.revision !== publicationProgress.revision
    // What was read since stays.
    if (isNews) known.join({ ...publicationProgress.build(), modifiedAt: publicationProgress.modifiedAt })
    showChange(state, publicationId, known ?? publicationProgress)
  },
  setReadingCurrentLocator(state: ProgressState, { bookId, currentLocator }: ReachedPlace): void {
    const record = getOrCreateRecord(state, bookId)
    if (record) record.readingCurrentLocator = currentLocator
  },
  setAudioCurrentLocator(state: ProgressState, { bookId, currentLocator }: ReachedPlace): void {
    getOrCreateRecord(state, bookId)?.listenTo(currentLocator)
  },
  setReadingAreaLocator(
    state: ProgressState,
    { bookId, readingArea, shownArea }: BookReference & { readingArea: string; shownArea?: string },
  ): void {
    getOrCreateRecord(state, bookId)?.goTo(readingArea, shownArea)
  },
  updateUserActivityTracker(
    state: ProgressState,
    { publicationId, tracker, newRange, wordsCount }: CreditedRange,
  ): void {
    const { readingArea } = state
    // Who presses play at the cover hears the first words while no text is on the screen yet.
    const record = readingArea ? getOrCreateRecord(state, publicationId) : findRecord(state, publicationId)
    if (!record) return
    record.add(tracker.position, newRange, wordsCount, state.extraContentFields[publicationId])
    record.readingArea ||= readingArea?.serialize() ?? ''
    showChange(state, publicationId, record)
  },
  clearPublicationProgress(state: ProgressState, { bookId }: BookReference): void {
    const record = findRecord(state, bookId)
    if (!record) return
    record.clear()
    showChange(state, bookId, record)
  },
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
