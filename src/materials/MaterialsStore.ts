import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { AppMode } from '@/core/constants/application/AppModes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import type { DocumentArrival } from '@/core/store'
import { MaterialsRequest } from '@/data/MaterialsRequest'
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
  paraNum?: number
  appMode: AppMode
  reqParams: MaterialsRequest
}

interface State extends StudyState {
  /** The words selected last; they stay when the selection and its menu are gone. */
  selectedLocator: InTextRangeLocator | null
  materialsLoaded: boolean
  /** A load that failed and is tried again. */
  lostRequest: InitRequest | null
}

const RETRY_PAUSE = 10_000
const documentTypes = ['usernotes', 'tags', 'bookmarks', 'notehashtags']

const logger = getLogger('MaterialsStore')
const { read, write } = createFieldAccessors<State>()

const noMaterials = (): StoredMaterials => ({
  annotations: [],
  categories: [],
  bookmarks: [],
  noteHashtags: [],
})

const listBookmarks = (store: AppStore, bookId: string): string =>
  store.getters['BookmarkStore/getBookBookmarks']({ bookId })
    .map(({ id }) => id)
    .join()

/** Everything that is stored, with what was changed here and is not stored yet. */
async function readMaterials(store: AppStore, bookId: string): Promise<StoredMaterials> {
  const before = listBookmarks(store, bookId)
  const [annotations, categories, noteHashtags, { materials }] = await Promise.all([
    savedMaterials.annotations.load(bookId),
    savedMaterials.categories.load(bookId),
    savedMaterials.hashtags.load(''),
    loadStoredContent(bookId),
  ])
  // A bookmark that came or went meanwhile may be missing in what was read.
  if (listBookmarks(store, bookId) !== before) return readMaterials(store, bookId)
  return { annotations, categories, noteHashtags, bookmarks: materials.bookmarks }
}

async function showMaterials(store: AppStore, materials: StoredMaterials, bookId: string): Promise<void> {
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', false)
  await store.dispatch('BookmarkStore/initBookmarks', { materials, bookId })
  await store.dispatch('AnnotationsStore/initAnnotations', { materials, bookId })
  await store.dispatch('NoteHashtagsStore/initNoteHashtags', { materials })
  await store.dispatch('MaterialsStore/changeMaterialsLoaded', true)
}

function retryLater(store: AppStore): void {
  const retry = (): void => void store.dispatch('MaterialsStore/loadLostMaterials')
  OnlineStatusMonitor.register({ id: 'MaterialsStore', notifyFn: (isOnline) => isOnline && retry() })
  setTimeout(retry, RETRY_PAUSE)
}

/** What users and editors have attached to the open book. */
export const MaterialsStore = {
  async onDocuments(store: AppStore, { documents }: DocumentArrival): Promise<void> {
    const isConcerned = !documents.length || documents.some(({ type }) => documentTypes.includes(type ?? ''))
    if (!isConcerned || !store.getters['MaterialsStore/getMaterialsLoaded']) return
    await PublicationLogicService.loadUserMaterials(store)
  },
  onViewEnd: (store: AppStore): Promise<void> => store.dispatch('MaterialsStore/clearMaterials'),
  /** The next user must not see them, also when his own cannot be read. */
  async onSignOut(store: AppStore): Promise<void> {
    store.commit('MaterialsStore/setLostRequest', null)
    store.commit('BookmarkStore/clearStore')
    store.commit('NoteHashtagsStore/setNoteHashtags')
    store.commit('MaterialsStore/forgetAllMaterials')
    savedEssayTasks.forgetAll()
    savedTests.forgetAll()
    await store.dispatch('MaterialsStore/clearMaterials')
  },
  state: (): State => ({
    ...createStudyState(),
    selectedLocator: null,
    materialsLoaded: false,
    lostRequest: null,
  }),
  getters: {
    ...studyGetters,
    /** Its `bookId` is empty while no publication is open. */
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
    /** When nothing can be read, what is there stays, and marks can be made all the same. */
    async initMaterials(store: ActionStore<State>, request: InitRequest): Promise<void> {
      const { reqParams, paraNum = 0 } = request
      const { bookId } = reqParams
      store.commit('MaterialsStore/setLostRequest', null)
      store.commit('MaterialsStore/setTiledBook', { bookId, paraNum })
      void store.dispatch('MaterialsStore/loadStudyMaterials', { bookId })
      try {
        await showMaterials(store, await readMaterials(store, bookId), bookId)
      } catch (error) {
        logger.warn(`Error in init content: ${error}`)
        store.commit('MaterialsStore/setLostRequest', request)
        retryLater(store)
        if (!store.getters['CategoriesStore/isCategoriesExist']) {
          await showMaterials(store, noMaterials(), bookId)
        }
      }
      // The reader may have left meanwhile.
      if (store.state.tiledBook.bookId !== bookId) return
      reopenDraft(store, bookId).catch((error) => logger.warn(`A note stays unfinished: ${error}`))
      await store.dispatch('MaterialsStore/setParagraphMaterials', { paraNum, bookId })
    },
    async loadLostMaterials(store: ActionStore<State>): Promise<void> {
      const { lostRequest } = store.state
      if (lostRequest) await store.dispatch('MaterialsStore/initMaterials', lostRequest)
    },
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
    /** The words of an annotation or bookmark; its paragraph is loaded when it has to be. */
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
    /** Nothing asks for these: an essay has no tile. */
    async changeEssayText(_store: ActionStore<State>, _change: { essay: { id: string } }): Promise<void> {},
    async completeEssay(_store: ActionStore<State>, _change: { essay: { id: string } }): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    MaterialsStore: typeof MaterialsStore
  }
}
