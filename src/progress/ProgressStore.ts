import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { DocumentArrival } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'
import type { LibraryProgressDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import type { UserActivity } from '@/progress/ActivityStore'
import { getAreaStart } from '@/progress/record/getAreaStart'
import type { ReadingRecord } from '@/progress/record/ReadingRecord'
import { loadRecordTools } from '@/progress/store/loadRecordTools'
import { isRecorded, type KeptPlace, PLACE_GROUP, positionActions } from '@/progress/store/positionActions'
import {
  type BookReference,
  createProgressState,
  type ProgressState,
  type PublicationReference,
} from '@/progress/store/ProgressState'
import {
  readingAreaActions,
  readingAreaGetters,
  readingAreaMutations,
} from '@/progress/store/readingAreaKeys'
import { type CreditedRange, recordGetters, recordMutations } from '@/progress/store/recordKeys'
import { saveGuestReading } from '@/progress/store/saveGuestReading'
import {
  countReadingDays,
  summaryActions,
  summaryGetters,
  summaryMutations,
} from '@/progress/store/summaryKeys'
import type { RangeLocator } from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'

type Store = ActionStore<ProgressState>
type StoredSummary = Pick<LibraryProgressDocument, 'progressSummary'>

interface ShownArea extends PublicationReference {
  readingArea: RangeLocator | null
  /** The text has another layout, and the reader has not moved in it. */
  isSamePlace?: boolean
}

interface SaveRequest extends PublicationReference {
  /** A long record too goes at once: the reader pauses, or leaves. */
  isUrgent?: boolean
}

const HIGHLIGHT_CLASS = 'position-tracker-fast'

const logger = getLogger('ProgressStore')

const isLibraryProgress = (document: StoredDocument): document is LibraryProgressDocument =>
  document.type === 'libraryProgress' && !document._deleted

/** Until it is known whether there is a newer place elsewhere, the one that was opened is no news. */
function isPlaceAwaited({ state, getters }: Store): boolean {
  return Boolean(state.openedRecord) && !getters['UserStore/isGuestUser'] && getters['ContextStore/isOnline']
}

/** The page stands where it stood, and meanwhile the user has gone on with another device: measured anew it is no news. */
function isPlaceOutrun({ state }: Store, publicationId: string, area: RangeLocator | null): boolean {
  const kept = getAreaStart(state.progressData[publicationId]?.record.readingArea)
  const start = area?.startLocator.serialize()
  return kept !== '' && kept !== start && start === state.readingArea?.startLocator.serialize()
}

/** What the user has read and heard, and what of the open publication is on the screen. */
export const ProgressStore = {
  state: createProgressState,
  getters: {
    ...readingAreaGetters,
    ...recordGetters,
    ...summaryGetters,
    getDefaultHighLightClass: (_state: ProgressState): string => HIGHLIGHT_CLASS,
  },
  mutations: {
    ...readingAreaMutations,
    ...recordMutations,
    ...summaryMutations,
    /** For whoever signs in or out. The page stands where it stood. */
    resetStore(state: ProgressState): void {
      const { metaBlockInViewPort } = state
      Object.assign(state, createProgressState(), { metaBlockInViewPort })
    },
    /** The cards of the library go on showing what was read. */
    leavePublication(state: ProgressState): void {
      const { progressSummary, suggestionsProgressData } = state
      Object.assign(state, createProgressState(), { progressSummary, suggestionsProgressData })
    },
  },
  actions: {
    ...positionActions,
    ...readingAreaActions,
    ...summaryActions,

    async updateReadingArea(
      store: Store,
      { readingArea, publicationId, type, isSamePlace }: ShownArea,
    ): Promise<void> {
      const isNoNews = isSamePlace || isPlaceOutrun(store, publicationId, readingArea)
      const shownArea = store.state.readingArea?.serialize()
      store.commit('ProgressStore/setReadingArea', readingArea)
      if (type !== PublicationTypes.BOOK || store.getters['ContextStore/shouldNotTrackProgress']) return
      // Who hears an excerpt keeps his place in the book.
      if (store.getters['OpenParameterStore/isPreviewMode'] || isNoNews) return
      const area = readingArea?.serialize() ?? ''
      store.commit('ProgressStore/setReadingAreaLocator', {
        bookId: publicationId,
        type,
        readingArea: area,
        shownArea,
      })
      if (!isPlaceAwaited(store))
        await store.dispatch('ProgressStore/saveUserActivity', { publicationId, type })
    },
    /** Adds what was read or heard, and saves it. */
    async updateUserActivityTracker(store: Store, credited: CreditedRange): Promise<void> {
      if (store.getters['ContextStore/shouldNotTrackProgress']) return
      store.commit('ProgressStore/updateUserActivityTracker', credited)
      const { publicationId, type } = credited
      await store.dispatch('ProgressStore/saveUserActivity', { publicationId, type })
    },
    /** Never rejects. All that it needs is read at once: who leaves the reader empties the stores. */
    async saveUserActivity(store: Store, { publicationId, type, isUrgent }: SaveRequest): Promise<void> {
      const { getters } = store
      const record = store.state.progressData[publicationId]?.record
      const wordsCount = getters['PublicationStore/getMeta'](publicationId)?.wordsCount
      const userId = getters['UserStore/getUserId']
      if (getters['ContextStore/shouldNotTrackProgress'] || !isRecorded(store, type)) return
      if (!record?.isChanged || wordsCount === undefined) return
      try {
        const keptPlace: KeptPlace = {
          ...record.place,
          placeAt: record.placeAt,
          modifiedAt: Date.now(),
        }
        void UnifiedSettingService.setSetting(PLACE_GROUP, publicationId, keptPlace)
        const { savedProgress } = await loadRecordTools()
        await savedProgress.save(publicationId, { record, userId, wordsCount }, isUrgent)
      } catch (error) {
        logger.warn(`Get error on update user activity error: ${error}`)
      }
    },
    /** What a save has made of the sums. */
    async takeSavedProgress(
      store: Store,
      saved: { publicationId: string; record: ReadingRecord; library: StoredSummary; activity: UserActivity },
    ): Promise<void> {
      const { publicationId, record, library, activity } = saved
      if (store.state.progressData[publicationId]) {
        const type = PublicationTypes.BOOK
        store.commit('ProgressStore/setPublicationProgress', {
          publicationId,
          type,
          publicationProgress: record,
        })
      }
      const summary = countReadingDays(library.progressSummary, activity.activity)
      store.commit('ProgressStore/setLibraryProgress', summary)
      if (store.getters['UserStore/isGuestUser']) void saveGuestReading(store, library.progressSummary)
      await store.dispatch('ActivityStore/setUserActivity', activity)
    },
    /** Of the publication that is open another device may have stored more. */
    async refreshRecords(store: Store): Promise<void> {
      const type = PublicationTypes.BOOK
      for (const publicationId of Object.keys(store.state.progressData)) {
        await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId, type })
      }
    },
    async initExtraContentFields(store: Store, { publicationId }: PublicationReference): Promise<void> {
      const { createParagraphFields } = await loadRecordTools()
      const paragraphs = store.getters['PublicationStore/getParagraphsSummary'](publicationId)
      const extraContentFields = createParagraphFields(
        paragraphs,
        store.getters['PublicationStore/getMeta'](publicationId) ?? {},
      )
      store.commit('ProgressStore/setExtraContentFields', { publicationId, extraContentFields })
    },
    async clearPublicationProgress(store: Store, { bookId, type }: BookReference): Promise<void> {
      store.commit('ProgressStore/clearPublicationProgress', { bookId, type })
      const { ok, data } = await RequestService.request<[{ rev: string } | undefined, StoredSummary]>(
        'post',
        'UserProgress',
        'resetBookProgress',
        { publicationId: bookId, userId: store.getters['UserStore/getUserId'] },
      )
      if (!ok || !data) throw new Error('The progress was not reset')
      const record = store.state.progressData[bookId]?.record
      // What is read from now on replaces what was reset.
      if (record && data[0]) record.revision = data[0].rev
      await store.dispatch('ProgressStore/fillLibraryProgress', data[1])
    },

    async applyParaHighlightIfNeed(
      store: Store,
      { paraId, isRead }: { paraId: string; isRead: boolean },
    ): Promise<void> {
      if (!isRead || !paraId || !store.getters['ReadingSettingsStore/getReadingPositionTracking']) return
      const { markReadParagraph } = await loadRecordTools()
      markReadParagraph(paraId, HIGHLIGHT_CLASS)
    },
    async highlightColorWordsIfNeed(
      store: Store,
      { paraId, wordOffset }: { paraId: string; wordOffset: OffsetPair },
    ): Promise<void> {
      const { getters } = store
      if (!getters['ReadingSettingsStore/getReadingPositionTracking']) return
      if (getters['ProgressStore/isInsideReadRanges'](paraId, wordOffset)) return
      try {
        const { markReadWord } = await loadRecordTools()
        markReadWord(paraId, wordOffset, HIGHLIGHT_CLASS)
      } catch (error) {
        logger.warn(`Get error on highLight word: ${error}`)
      }
    },
  },

  /** Summaries count the days of reading, which the module of the activity has by now. */
  async onDocuments(store: AppStore, { documents, isFirst }: DocumentArrival): Promise<void> {
    const isWhole = isFirst || !documents.length
    const summary = documents.find(isLibraryProgress)
    if (summary || isWhole) await store.dispatch('ProgressStore/fillLibraryProgress', summary)
    if (isWhole || documents.some(({ type }) => type === 'bookprogress')) {
      await store.dispatch('ProgressStore/refreshRecords')
    }
    await store.dispatch('ProgressStore/retrieveSuggestionsProgress')
  },
  onViewEnd: (store: AppStore): Promise<void> => store.dispatch('ProgressStore/stopLoadReadingPosition'),
  onReaderReset(store: AppStore): void {
    store.commit('ProgressStore/leavePublication')
  },
  onSignOut(store: AppStore): void {
    store.commit('ProgressStore/resetStore')
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ProgressStore: typeof ProgressStore
  }
}
