import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'
import { ParagraphLocator, RangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'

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

export interface ProgressSummary {
  /** At most 100. */
  readPercent: number
  completed: boolean
}

interface State {
  readingArea: RangeLocator | null
  returnReadingArea: RangeLocator | null
  metaBlockInViewPort: boolean
}

type Store = ActionStore<State>

const logger = getLogger('ProgressStore')

const createState = (): State => ({ readingArea: null, returnReadingArea: null, metaBlockInViewPort: false })

function isInside(area: RangeLocator | null, locator: PublicationLocator): boolean {
  const place = locator instanceof RangeLocator ? locator.startLocator : locator
  if (!(place instanceof ParagraphLocator)) {
    logger.warn(`Wrong locator format: ${JSON.stringify(locator)}`)
    return false
  }
  return area !== null && !place.precedes(area.startLocator) && place.precedes(area.endLocator)
}

/** What of the open publication is on the screen. */
export const ProgressStore = {
  state: createState,
  getters: {
    getReadingArea: (state: State): RangeLocator | null => state.readingArea,
    getReturnReadingArea: (state: State): RangeLocator | null => state.returnReadingArea,
    isInsideReadingArea:
      (state: State) =>
      (locator: PublicationLocator): boolean =>
        isInside(state.readingArea, locator),
    isMetaBlockInViewPort: (state: State): boolean => state.metaBlockInViewPort,
    getCurrentProgressRanges:
      (_state: State) =>
      (_publication: PublicationReference): { range: string }[] => [],
    getCurrentAudioPosition:
      (_state: State) =>
      (_publication: PublicationReference): PublicationLocator | null =>
        null,
    getPublicationProgress:
      (_state: State) =>
      (_publicationId: string): ProgressSummary => ({ readPercent: 0, completed: false }),
    getHoursPassedInSuggestionSet: (_state: State): number => 0,
    isEmptyReadingPosition:
      (_state: State) =>
      (_publication: PublicationReference): boolean =>
        true,
  },
  mutations: {
    resetStore(state: State): void {
      Object.assign(state, createState())
    },
    setReadingArea(state: State, area: RangeLocator | null): void {
      state.readingArea = area
    },
    setReturnReadingArea(state: State, { readingArea }: { readingArea: RangeLocator | null }): void {
      state.returnReadingArea = readingArea
    },
    setMetaBlockInViewPort(state: State, isInView: boolean): void {
      state.metaBlockInViewPort = isInView
    },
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
    async loadPreviousReadingPosition(
      _store: Store,
      _publication: { publicationId: string; publicationType: string },
    ): Promise<ReadingPosition | undefined> {
      return undefined
    },
    async loadReadingPosition(_store: Store): Promise<RemotePosition> {
      return { hasRemoteUpdate: false, paraId: '', requiredLocator: '' }
    },
    async stopLoadReadingPosition(_store: Store): Promise<void> {},
    /** Without a document the server is asked. */
    async fillLibraryProgress(_store: Store, _document?: StoredDocument): Promise<void> {},
    async fillPublicationProgressById(_store: Store, _publication: PublicationReference): Promise<void> {},
    async retrieveSuggestionsProgress(_store: Store): Promise<void> {},
    async saveUserActivity(_store: Store, _publication: PublicationReference): Promise<void> {},
    async fetchProgressSummaryByPublicationId(
      _store: Store,
      _publication: { publicationId: string },
    ): Promise<{ readPercent: number }> {
      return { readPercent: 0 }
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ProgressStore: typeof ProgressStore
  }
}
