import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import type { DocumentArrival } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'
import type { LibraryProgressDocument } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import type { UserActivity } from '@/progress/ActivityStore'
import { getAreaStart } from '@/progress/record/getAreaStart'
import type { ReadingRecord } from '@/progress/record/ReadingRecord'
import { loadRecordTools } from '@/progress/store/loadRecordTools'
import { saveLocalPosition } from '@/progress/store/localPosition'
import { hasReadingRecord, positionActions } from '@/progress/store/positionActions'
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
import { type AddedRange, recordGetters, recordMutations } from '@/progress/store/recordKeys'
import { saveGuestReading } from '@/progress/store/saveGuestReading'
import {
  addReadingDays,
  type StoredSummary,
  summaryActions,
  summaryGetters,
  summaryMutations,
} from '@/progress/store/summaryKeys'
import type { RangeLocator } from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'

type Store = ActionStore<ProgressState>

interface ReadingAreaUpdate extends PublicationReference {
  readingArea: RangeLocator | null
  /**
   * True if the user has not moved, but the text was laid out again, for example after a rotation of the screen. The
   * position that is saved for the book then stays as it is.
   */
  isLayoutChange?: boolean
}

interface SaveRequest extends PublicationReference {
  /** True when the narration pauses or the user leaves the reader. Even a large record is then saved immediately. */
  isUrgent?: boolean
}

/** CSS class that highlights what the user has read. */
const HIGHLIGHT_CLASS = 'position-tracker-fast'

const logger = getLogger('ProgressStore')

const isLibraryProgress = (document: StoredDocument): document is LibraryProgressDocument =>
  document.type === 'libraryProgress' && !document._deleted

/**
 * Returns true until `loadReadingPosition` has checked whether the user has a newer position on another device. If the
 * position at which the book was opened were saved before that, it would count as the newest one.
 */
function isRemotePositionPending({ state, getters }: Store): boolean {
  return Boolean(state.openedRecord) && !getters['UserStore/isGuestUser'] && getters['ContextStore/isOnline']
}

/**
 * Returns true if the user has continued reading on another device and has not scrolled on this one since. The reading
 * area of this page must then not replace the newer position.
 */
function hasNewerRemotePosition({ state }: Store, publicationId: string, area: RangeLocator | null): boolean {
  const recordedStart = getAreaStart(state.progressData[publicationId]?.record.readingArea)
  const start = area?.startLocator.serialize()
  // `state.readingArea` is still the previous area. If the new one starts at the same position, the user has not
  // scrolled.
  return (
    recordedStart !== '' && recordedStart !== start && start === state.readingArea?.startLocator.serialize()
  )
}

/**
 * What the user has read and heard, and which part of the open publication is visible. In the names of
 * `updateUserActivityTracker` and `saveUserActivity`, "user activity" means the reading record of a book. The minutes
 * of each day are in `ActivityStore`.
 */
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
    /** Called at sign-in and sign-out. Keeps `metaBlockInViewPort`, which is only updated when the page scrolls. */
    resetStore(state: ProgressState): void {
      const { metaBlockInViewPort } = state
      Object.assign(state, createProgressState(), { metaBlockInViewPort })
    },
    /** Resets everything except the totals, which the library shows. */
    leavePublication(state: ProgressState): void {
      const { progressSummary, suggestionsProgressData } = state
      Object.assign(state, createProgressState(), { progressSummary, suggestionsProgressData })
    },
  },
  actions: {
    ...positionActions,
    ...readingAreaActions,
    ...summaryActions,

    /**
     * Stores which part of the text is visible. In a book, this is also saved as the user's position, unless the user
     * has not moved to it.
     */
    async updateReadingArea(
      store: Store,
      { readingArea, publicationId, type, isLayoutChange }: ReadingAreaUpdate,
    ): Promise<void> {
      // This compares the new area with the previous one, which the next mutation replaces.
      const shouldKeepPosition = isLayoutChange || hasNewerRemotePosition(store, publicationId, readingArea)
      const lastVisibleArea = store.state.readingArea?.serialize()
      store.commit('ProgressStore/setReadingArea', readingArea)
      if (type !== PublicationTypes.BOOK || store.getters['ContextStore/shouldNotTrackProgress']) return
      // A preview, for example on the About page, does not change the user's position in the book.
      if (store.getters['OpenParameterStore/isPreviewMode'] || shouldKeepPosition) return
      const area = readingArea?.serialize() ?? ''
      store.commit('ProgressStore/setReadingAreaLocator', {
        bookId: publicationId,
        type,
        readingArea: area,
        lastVisibleArea,
      })
      if (!isRemotePositionPending(store))
        await store.dispatch('ProgressStore/saveUserActivity', { publicationId, type })
    },
    /** Adds a range that was read or heard to the reading record, and saves the record. */
    async updateUserActivityTracker(store: Store, addedRange: AddedRange): Promise<void> {
      if (store.getters['ContextStore/shouldNotTrackProgress']) return
      store.commit('ProgressStore/updateUserActivityTracker', addedRange)
      const { publicationId, type } = addedRange
      await store.dispatch('ProgressStore/saveUserActivity', { publicationId, type })
    },
    /**
     * Saves the progress in a publication. Never rejects. Reads the store before the first `await`, because leaving the
     * reader resets the store.
     */
    async saveUserActivity(store: Store, { publicationId, type, isUrgent }: SaveRequest): Promise<void> {
      const { getters } = store
      const record = store.state.progressData[publicationId]?.record
      const wordsCount = getters['PublicationStore/getMeta'](publicationId)?.wordsCount
      const userId = getters['UserStore/getUserId']
      if (getters['ContextStore/shouldNotTrackProgress'] || !hasReadingRecord(store, type)) return
      if (!record?.hasUnsavedChanges || wordsCount === undefined) return
      try {
        saveLocalPosition(publicationId, record)
        const { progressStorage } = await loadRecordTools()
        await progressStorage.save(publicationId, { record, userId, wordsCount }, isUrgent)
      } catch (error) {
        logger.warn(`Get error on update user activity error: ${error}`)
      }
    },
    /** Updates the store with the response to a save, which contains the new totals. */
    async takeSavedProgress(
      store: Store,
      saved: { publicationId: string; record: ReadingRecord; library: StoredSummary; activity: UserActivity },
    ): Promise<void> {
      const { publicationId, record, library, activity } = saved
      // If the user has left the reader since, the store no longer contains the record.
      if (store.state.progressData[publicationId]) {
        const type = PublicationTypes.BOOK
        store.commit('ProgressStore/setPublicationProgress', {
          publicationId,
          type,
          publicationProgress: record,
        })
      }
      // Unlike in `fillLibraryProgress`, days on which the user has read for less than a minute count, too.
      const summary = addReadingDays(library.progressSummary, activity.activity)
      store.commit('ProgressStore/setLibraryProgress', summary)
      if (store.getters['UserStore/isGuestUser']) void saveGuestReading(store, library.progressSummary)
      await store.dispatch('ActivityStore/setUserActivity', activity)
    },
    /** Loads the records of open publications again: another device may have changed them. */
    async refreshRecords(store: Store): Promise<void> {
      const type = PublicationTypes.BOOK
      for (const publicationId of Object.keys(store.state.progressData)) {
        await store.dispatch('ProgressStore/fillPublicationProgressById', { publicationId, type })
      }
    },
    /** Stores the chapter and the position of each paragraph, which the progress toolbar shows. */
    async initExtraContentFields(store: Store, { publicationId }: PublicationReference): Promise<void> {
      const { createParagraphFields } = await loadRecordTools()
      const paragraphs = store.getters['PublicationStore/getParagraphsSummary'](publicationId)
      const extraContentFields = createParagraphFields(
        paragraphs,
        store.getters['PublicationStore/getMeta'](publicationId) ?? {},
      )
      store.commit('ProgressStore/setExtraContentFields', { publicationId, extraContentFields })
    },
    /** Deletes the user's progress in a book, first in the store and then on the server. */
    async clearPublicationProgress(store: Store, { bookId, type }: BookReference): Promise<void> {
      store.commit('ProgressStore/clearPublicationProgress', { bookId, type })
      const userId = store.getters['UserStore/getUserId']
      const response = await requestForCurrentUser(store, () =>
        RequestService.request<[{ rev: string } | undefined, StoredSummary]>(
          'post',
          'UserProgress',
          'resetBookProgress',
          { publicationId: bookId, userId },
        ),
      )
      // Another user has signed in since. The progress in the store is theirs.
      if (!response) return
      const { ok, data } = response
      if (!ok || !data) throw new Error('The progress was not reset')
      const record = store.state.progressData[bookId]?.record
      // The next save needs the new revision. Otherwise, it would be merged with the reset document instead of
      // replacing it.
      if (record && data[0]) record.revision = data[0].rev
      await store.dispatch('ProgressStore/fillLibraryProgress', data[1])
    },

    /** Highlights a paragraph that was read, if the user has switched on "Highlight words". */
    async applyParaHighlightIfNeed(
      store: Store,
      { paraId, isRead }: { paraId: string; isRead: boolean },
    ): Promise<void> {
      if (!isRead || !paraId || !store.getters['ReadingSettingsStore/getReadingPositionTracking']) return
      const { highlightReadParagraph } = await loadRecordTools()
      highlightReadParagraph(paraId, HIGHLIGHT_CLASS)
    },
    /** Highlights a word that is read for the first time, if the user has switched on "Highlight words". */
    async highlightColorWordsIfNeed(
      store: Store,
      { paraId, wordOffset }: { paraId: string; wordOffset: OffsetPair },
    ): Promise<void> {
      const { getters } = store
      if (!getters['ReadingSettingsStore/getReadingPositionTracking']) return
      if (getters['ProgressStore/isInsideReadRanges'](paraId, wordOffset)) return
      try {
        const { highlightReadWord } = await loadRecordTools()
        highlightReadWord(paraId, wordOffset, HIGHLIGHT_CLASS)
      } catch (error) {
        logger.warn(`Get error on highLight word: ${error}`)
      }
    },
  },

  /** Runs after `ActivityStore`, which is registered first: the summary needs the reading days from there. */
  async onDocuments(store: AppStore, { documents, areOthersOutdated }: DocumentArrival): Promise<void> {
    const summary = documents.find(isLibraryProgress)
    if (summary || areOthersOutdated) await store.dispatch('ProgressStore/fillLibraryProgress', summary)
    if (areOthersOutdated || documents.some(({ type }) => type === 'bookprogress')) {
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
