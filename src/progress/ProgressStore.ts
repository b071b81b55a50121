import { accessFields } from '@/core/accessFields'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import type { LibraryProgressDocument } from '@/data/documents/UserDocuments'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import {
  createProgressSummary,
  type PublicationProgressSummary,
} from '@/library/records/PublicationProgressSummary'
import {
  type InTextLocator,
  type InTextRangeLocator,
  ParagraphLocator,
  type PublicationLocator,
  PublicationStartLocator,
  RangeLocator,
} from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'
import type { ProgressRange } from '@/reader/tracking/ProgressRange'
import type { TrackingTask } from '@/reader/tracking/TrackingTask'

interface ReadingPosition {
  openLocator: string | null
  requiredLocator: string
  readingArea: RangeLocator | null
}

interface RemotePosition {
  hasRemoteUpdate: boolean
  paraId: string
  requiredLocator: string
}

interface PublicationReference {
  publicationId: string
  type: string
}

interface BookReference {
  bookId: string
  type: string
}

interface CreditedRange extends PublicationReference {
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

interface State {
  readingArea: RangeLocator | null
  returnReadingArea: RangeLocator | null
  metaBlockInViewPort: boolean
  trackingTasks: TrackingTask[]
  /** By paragraph id. */
  readParagraphRanges: Record<string, InTextRangeLocator[]>
  /** By publication id; null until it was loaded. */
  progressSummary: Record<string, PublicationProgressSummary> | null
}

type Store = ActionStore<State>

const logger = getLogger('ProgressStore')

const createState = (): State => ({
  readingArea: null,
  returnReadingArea: null,
  metaBlockInViewPort: true,
  trackingTasks: [],
  readParagraphRanges: {},
  progressSummary: null,
})

const { read, write } = accessFields<State>()

function isInside(area: RangeLocator | null, locator: PublicationLocator): boolean {
  const place = locator instanceof RangeLocator ? locator.startLocator : locator
  if (!(place instanceof ParagraphLocator)) {
    logger.warn(`Wrong locator format: ${JSON.stringify(locator)}`)
    return false
  }
  return area !== null && !place.precedes(area.startLocator) && place.precedes(area.endLocator)
}

/** What the user has read and heard, and what of the open publication is on the screen. */
export const ProgressStore = {
  state: createState,
  getters: {
    getReadingArea: read('readingArea'),
    getReturnReadingArea: read('returnReadingArea'),
    isInsideReadingArea:
      (state: State) =>
      (locator: PublicationLocator): boolean =>
        isInside(state.readingArea, locator),
    isParaInReadingArea:
      (_state: State) =>
      (_paraId: string): boolean =>
        false,
    isMetaBlockInViewPort: read('metaBlockInViewPort'),

    getCurrentTrackingTask: (state: State): TrackingTask | undefined => state.trackingTasks[0],
    getReadParagraphRanges: read('readParagraphRanges'),
    isInsideReadRanges:
      (_state: State) =>
      (_paraId: string, _wordOffset: OffsetPair): boolean =>
        false,
    getDefaultHighLightClass: (_state: State): string => 'position-tracker-fast',

    isReadParagraph:
      (_state: State) =>
      (_type: string, _publicationId: string, _paraId: string): boolean =>
        false,
    isReadChapter:
      (_state: State) =>
      (_chapter: { bookId: string; paraId: string }): boolean =>
        false,
    isLastReadingPositionInsideReadingArea:
      (_state: State) =>
      (_publicationId: string, _type: string): boolean =>
        false,
    isEmptyReadingPosition:
      (_state: State) =>
      (_publication: PublicationReference): boolean =>
        true,
    getCurrentProgressRanges:
      (_state: State) =>
      (_publication: PublicationReference): { range: string }[] => [],
    getMergedCurrentRanges:
      (_state: State) =>
      (_publication: PublicationReference): { range: InTextRangeLocator }[] => [],
    getExtraContentFields:
      (_state: State) =>
      (_publication: { publicationId: string }): ExtraContentFields | undefined =>
        undefined,
    getPreviousPositions:
      (_state: State) =>
      (_publication: { publicationId: string }): PreviousPositionView[] => [],
    getCurrentReadingPosition:
      (_state: State) =>
      (
        _publication: PublicationReference,
      ): {
        audioLocator: PublicationLocator
        readingLocator: PublicationLocator
        readingArea: RangeLocator | null
      } => ({
        audioLocator: new PublicationStartLocator(),
        readingLocator: new PublicationStartLocator(),
        readingArea: null,
      }),
    getCurrentAudioPosition:
      (_state: State) =>
      (_publication: PublicationReference): PublicationLocator =>
        new PublicationStartLocator(),
    getTodayReadWords:
      (_state: State) =>
      (_publication: PublicationReference): number =>
        0,

    getPublicationProgress:
      (state: State) =>
      (publicationId: string): PublicationProgressSummary =>
        state.progressSummary?.[publicationId] ?? createProgressSummary(),
    getIsAssessmentAvailable: (_state: State): boolean => false,
    getMinutesPassedInSuggestionSet: (_state: State): number | null => null,
    getHoursPassedInSuggestionSet: (_state: State): number | null => null,
    getHoursRemainingBeforeAssessment: (_state: State): number => 5,
    getHoursRemainingInSuggestionsSet: (_state: State): number | null => null,
  },
  mutations: {
    resetStore(state: State): void {
      Object.assign(state, createState())
    },
    setReadingArea: write('readingArea'),
    setReturnReadingArea(state: State, { readingArea }: { readingArea: RangeLocator | null }): void {
      state.returnReadingArea = readingArea
    },
    setMetaBlockInViewPort: write('metaBlockInViewPort'),
    setTrackingTask(state: State, { trackingTasks = [] }: { trackingTasks?: TrackingTask[] }): void {
      state.trackingTasks = trackingTasks
    },
    removeTrackingTask(_state: State, _task: Pick<TrackingTask, 'type'>): void {},
    saveReadParaRange(
      _state: State,
      _range: { startRangeLocator: InTextLocator; endRangeLocator: InTextLocator },
    ): void {},
    setReadingCurrentLocator(_state: State, _position: BookReference & { currentLocator: string }): void {},
    setAudioCurrentLocator(_state: State, _position: BookReference & { currentLocator: string }): void {},
    updateUserActivityTracker(_state: State, _credited: CreditedRange): void {},
  },
  actions: {
    async updateReadingArea(
      store: Store,
      { readingArea }: PublicationReference & { readingArea: RangeLocator },
    ): Promise<void> {
      store.commit('ProgressStore/setReadingArea', readingArea)
    },
    async clearReadingArea(store: Store): Promise<void> {
      store.commit('ProgressStore/setReadingArea', null)
      store.commit('ProgressStore/setReturnReadingArea', { readingArea: null })
    },
    /** Nothing for a compilation and in the editor. */
    async loadPreviousReadingPosition(
      _store: Store,
      _publication: { publicationId: string; publicationType: string },
    ): Promise<ReadingPosition | undefined> {
      return undefined
    },
    /** Whether the user has read on elsewhere, and where. */
    async loadReadingPosition(_store: Store): Promise<RemotePosition> {
      return { hasRemoteUpdate: false, paraId: '', requiredLocator: '' }
    },
    async stopLoadReadingPosition(_store: Store): Promise<void> {},
    /** Without a document it is asked for. */
    async fillLibraryProgress(_store: Store, _document?: LibraryProgressDocument): Promise<void> {},
    async fillPublicationProgressById(_store: Store, _publication: PublicationReference): Promise<void> {},
    async initExtraContentFields(_store: Store, _publication: PublicationReference): Promise<void> {},
    async clearPublicationProgress(_store: Store, _book: BookReference): Promise<void> {},
    async retrieveSuggestionsProgress(_store: Store): Promise<void> {},
    /** Never rejects. */
    async saveUserActivity(_store: Store, _publication: PublicationReference): Promise<void> {},
    /** Adds what was read or heard, and saves it. */
    async updateUserActivityTracker(store: Store, credited: CreditedRange): Promise<void> {
      store.commit('ProgressStore/updateUserActivityTracker', credited)
    },
    async fetchProgressSummaryByPublicationId(
      _store: Store,
      _publication: { publicationId: string },
    ): Promise<{ readPercent: number }> {
      return { readPercent: 0 }
    },
    async applyParaHighlightIfNeed(
      _store: Store,
      _paragraph: { paraId: string; isRead: boolean },
    ): Promise<void> {},
    async highlightColorWordsIfNeed(
      _store: Store,
      _word: { paraId: string; wordOffset: OffsetPair },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ProgressStore: typeof ProgressStore
  }
}
