import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { AppMode } from '@/core/constants/application/AppModes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import type { DocumentArrival } from '@/core/store'
import { MaterialsRequest } from '@/data/MaterialsRequest'
// The next three modules register something or add types, but export nothing that is needed here.
import '@/materials/confirmDeletions'
import '@/materials/margin/registerConsoleTools'
import '@/materials/MaterialPopupContexts'
import { reopenDraft } from '@/materials/notes/noteDraft'
import type { HighlightedQuote, QuotedMaterial } from '@/materials/records/HighlightedQuote'
import { loadStoredContent, savedMaterials, type StoredMaterials } from '@/materials/saving/savedMaterials'
import { loadingActions } from '@/materials/study/loadingActions'
import { savedEssayTasks, savedTests } from '@/materials/study/savedStudyMaterials'
import { createStudyState, type StudyState } from '@/materials/study/StudyState'
import { studyActions } from '@/materials/study/studyActions'
import { studyGetters } from '@/materials/study/studyGetters'
import { studyMutations } from '@/materials/study/studyMutations'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { PublicationLogicService } from '@/reader/following/PublicationLogicService'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface InitRequest {
  /** The number of paragraphs in the book. */
  paraNum?: number
  /** Not used, because `reqParams` contains it, too. */
  appMode: AppMode
  reqParams: MaterialsRequest
}

interface State extends StudyState {
  /** The text that the user selected last. It is still needed after the selection and its menu have disappeared. */
  selectedLocator: InTextRangeLocator | null
  /** True when the materials of the open book are shown. False while they are being replaced. */
  materialsLoaded: boolean
  /** A request for materials that has failed and will be repeated. */
  lostRequest: InitRequest | null
}

/** In ms. The time before a failed load is repeated. */
const RETRY_PAUSE = 10_000
const materialDocumentTypes = ['usernotes', 'tags', 'bookmarks', 'notehashtags']

const logger = getLogger('MaterialsStore')
/**
 * How often documents have arrived while no materials were shown. If this number grows while the materials of a book
 * are loading, they can be outdated, and are loaded again.
 */
let missedArrivals = 0
const { read, write } = createFieldAccessors<State>()

const createEmptyMaterials = (): StoredMaterials => ({
  annotations: [],
  categories: [],
  bookmarks: [],
  noteHashtags: [],
})

/**
 * False if the user has closed the book, or opened another one. `tiledBook` is the open book: its study materials are
 * shown as tiles between the paragraphs.
 */
const isBookOpen = ({ tiledBook }: State, bookId: string): boolean => tiledBook.bookId === bookId

const getBookmarkIds = (store: AppStore, bookId: string): string =>
  store.getters['BookmarkStore/getBookBookmarks']({ bookId })
    .map(({ id }) => id)
    .join()

/** Loads the stored materials of a book, and merges them with unsaved changes. */
async function loadMaterials(store: AppStore, bookId: string): Promise<StoredMaterials> {
  const bookmarkIds = getBookmarkIds(store, bookId)
  const [annotations, categories, noteHashtags, { materials }] = await Promise.all([
    savedMaterials.annotations.load(bookId),
    savedMaterials.categories.load(bookId),
    savedMaterials.hashtags.load(''),
    loadStoredContent(bookId),
  ])
  // `savedMaterials` merges the others with changes that were made during the request. Bookmarks are not saved as a
  // set, so the response may lack such a change. They are loaded again.
  if (getBookmarkIds(store, bookId) !== bookmarkIds) return loadMaterials(store, bookId)
  return { annotations, categories, noteHashtags, bookmarks: materials.bookmarks }
}

async function showMaterials(store: AppStore, materials: StoredMaterials, bookId: string): Promise<void> {
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', false)
  await store.dispatch('BookmarkStore/initBookmarks', { materials, bookId })
  await store.dispatch('AnnotationsStore/initAnnotations', { materials, bookId })
  await store.dispatch('NoteHashtagsStore/initNoteHashtags', { materials })
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', true)
}

/**
 * Repeats a failed load after a pause, or as soon as the device is online again. The databases on the device can answer
 * this request, so the device may still be offline after the pause.
 */
function retryLoadingLater(store: AppStore): void {
  const retry = (): void => void store.dispatch('MaterialsStore/loadLostMaterials')
  OnlineStatusMonitor.register({ id: 'MaterialsStore', notifyFn: (isOnline) => isOnline && retry() })
  setTimeout(retry, RETRY_PAUSE)
}

/**
 * Loads the materials of the open book. This module contains only the study materials, such as paragraph notes and
 * exercises. The others are in `AnnotationsStore`, `CategoriesStore`, `BookmarkStore` and `NoteHashtagsStore`.
 */
export const MaterialsStore = {
  state: (): State => ({
    ...createStudyState(),
    selectedLocator: null,
    materialsLoaded: false,
    lostRequest: null,
  }),
  getters: {
    ...studyGetters,
    /** Returns the parameters for requests. Their `bookId` is empty while no publication is open. */
    getReqParams: (_state: State, store: ReadStore): MaterialsRequest =>
      MaterialsRequest.createBuilder()
        .setAppMode(store.getters['ContextStore/appModeGetter'])
        .setBookId(store.getters['OpenParameterStore/getPublicationId'])
        .build(),
    getSelectedLocator: read('selectedLocator'),
    getMaterialsLoaded: read('materialsLoaded'),
  },
  mutations: {
    ...studyMutations,
    changeMaterialsLoaded: write('materialsLoaded'),
    setSelectedLocator: write('selectedLocator'),
    setLostRequest: write('lostRequest'),
  },
  actions: {
    ...loadingActions,
    ...studyActions,
    /**
     * Loads and shows the materials of a book. If that fails, the current materials stay, and the preset categories are
     * shown so that the user can still annotate the text.
     */
    async initMaterials(store: ActionStore<State>, request: InitRequest): Promise<void> {
      const { reqParams, paraNum = 0 } = request
      const { bookId } = reqParams
      store.commit('MaterialsStore/setLostRequest', null)
      store.commit('MaterialsStore/setTiledBook', { bookId, paraNum })
      // Does not wait for the study materials, because only the server has them.
      void store.dispatch('MaterialsStore/loadStudyMaterials', { bookId })
      const arrivalsBefore = missedArrivals
      try {
        const materials = await loadMaterials(store, bookId)
        // After a sign-out, too, the book is closed. The next user must not see these materials.
        if (!isBookOpen(store.state, bookId)) return
        await showMaterials(store, materials, bookId)
        if (missedArrivals > arrivalsBefore) {
          await store.dispatch('MaterialsStore/initMaterials', request)
          return
        }
      } catch (error) {
        logger.warn(`Error in init content: ${error}`)
        if (!isBookOpen(store.state, bookId)) return
        store.commit('MaterialsStore/setLostRequest', request)
        retryLoadingLater(store)
        if (!store.getters['CategoriesStore/isCategoriesExist']) {
          await showMaterials(store, createEmptyMaterials(), bookId)
        }
      }
      if (!isBookOpen(store.state, bookId)) return
      reopenDraft(store, bookId).catch((error) =>
        logger.warn(`The draft of a note could not be opened: ${error}`),
      )
      // Until `loadStudyMaterials` has finished, shows the study materials that were loaded earlier.
      await store.dispatch('MaterialsStore/setParagraphMaterials', { paraNum, bookId })
    },
    /** Repeats a request that has failed, unless the user has closed the book since then. */
    async loadLostMaterials(store: ActionStore<State>): Promise<void> {
      const { lostRequest } = store.state
      if (lostRequest && isBookOpen(store.state, lostRequest.reqParams.bookId)) {
        await store.dispatch('MaterialsStore/initMaterials', lostRequest)
      }
    },
    /**
     * Removes the materials from the page when the book closes. Its bookmarks and study materials stay in the store
     * until the user signs out.
     */
    async clearMaterials(store: ActionStore<State>): Promise<void> {
      await store.dispatch('MaterialsStore/changeMaterialsLoaded', false)
      store.commit('MaterialsStore/setTiledBook')
      store.commit('MaterialsStore/initBeforeParaMaterials', {})
      store.commit('MaterialsStore/initAfterParaMaterials', {})
      await store.dispatch('AnnotationsStore/clearAnnotations')
    },
    async changeMaterialsLoaded(store: ActionStore<State>, isLoaded: boolean): Promise<void> {
      store.commit('MaterialsStore/changeMaterialsLoaded', isLoaded)
    },
    async setSelectedLocator(
      store: ActionStore<State>,
      { locator }: { locator: InTextRangeLocator | null },
    ): Promise<void> {
      store.commit('MaterialsStore/setSelectedLocator', locator)
    },
    /** Returns the marked text of an annotation or bookmark. Loads its paragraph if necessary. */
    async getHighlightedQuote(
      store: ActionStore<State>,
      { bookId, materialItem }: { bookId: string; materialItem: QuotedMaterial },
    ): Promise<HighlightedQuote> {
      const { getters } = store
      const paraId = materialItem.paragraphId || materialItem.blockId || ''
      await store.dispatch('BookStore/getContentByParagraphId', { bookId, paraId })
      return getters['AnnotationsStore/getHighlightedQuoteData'](
        materialItem,
        getters['BookStore/getParaTextByParaId'](bookId, paraId),
        getters['BookStore/getParaDirection'](paraId),
      )
    },
    /** This action and `completeEssay` do nothing, because essays are not shown in the text. */
    async changeEssayText(_store: ActionStore<State>, _change: { essay: { id: string } }): Promise<void> {},
    async completeEssay(_store: ActionStore<State>, _change: { essay: { id: string } }): Promise<void> {},
  },

  async onDocuments(store: AppStore, { documents, areOthersOutdated }: DocumentArrival): Promise<void> {
    const areMaterialsOutdated =
      areOthersOutdated || documents.some(({ type }) => materialDocumentTypes.includes(type ?? ''))
    if (!areMaterialsOutdated) return
    const areMaterialsShown = store.getters['MaterialsStore/getMaterialsLoaded']
    if (areMaterialsShown) await PublicationLogicService.loadUserMaterials(store)
    else missedArrivals += 1
  },
  onViewEnd: (store: AppStore): Promise<void> => store.dispatch('MaterialsStore/clearMaterials'),
  /** The next user must not see these materials, even if their own cannot be loaded. */
  async onSignOut(store: AppStore): Promise<void> {
    store.commit('MaterialsStore/setLostRequest', null)
    store.commit('BookmarkStore/clearStore')
    store.commit('NoteHashtagsStore/setNoteHashtags')
    store.commit('MaterialsStore/forgetAllMaterials')
    savedEssayTasks.forgetChanges()
    savedTests.forgetChanges()
    await store.dispatch('MaterialsStore/clearMaterials')
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    MaterialsStore: typeof MaterialsStore
  }
}
