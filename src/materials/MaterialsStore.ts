import { accessFields } from '@/core/accessFields'
import type { AppMode } from '@/core/constants/application/AppModes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import type { DocumentArrival } from '@/core/store'
import { MaterialsRequest } from '@/data/MaterialsRequest'
import type { HighlightedQuote, QuotedMaterial } from '@/materials/annotations/HighlightedQuote'
import '@/materials/confirmDeletions'
import '@/materials/margin/offerConsoleTools'
import type { ParagraphMaterialView } from '@/materials/ParagraphMaterialView'
import { readStoredContent, savedMaterials, type StoredMaterials } from '@/materials/saving/savedMaterials'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** A study material of a paragraph. */
interface MaterialRecord {
  id: string
}

interface InitRequest {
  paraNum?: number
  appMode: AppMode
  reqParams: MaterialsRequest
}

interface State {
  /** The words selected last; they stay when the selection and its menu are gone. */
  selectedLocator: InTextRangeLocator | null
  materialsLoaded: boolean
  /** A load that failed and is tried again. */
  lostRequest: InitRequest | null
}

const RETRY_PAUSE = 10_000
const documentTypes = ['usernotes', 'tags', 'bookmarks', 'notehashtags']

const logger = getLogger('MaterialsStore')
const { read, write } = accessFields<State>()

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
    readStoredContent(bookId),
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
    const { PublicationLogicService } = await import('@/reader/view/following/PublicationLogicService')
    await PublicationLogicService.loadUserMaterials(store)
  },
  onViewEnd: (store: AppStore): Promise<void> => store.dispatch('MaterialsStore/clearMaterials'),
  /** The next user must not see them, also when his own cannot be read. */
  async onSignOut(store: AppStore): Promise<void> {
    store.commit('MaterialsStore/setLostRequest', null)
    store.commit('BookmarkStore/clearStore')
    store.commit('NoteHashtagsStore/setNoteHashtags')
    await store.dispatch('MaterialsStore/clearMaterials')
  },
  state: (): State => ({ selectedLocator: null, materialsLoaded: false, lostRequest: null }),
  getters: {
    /** Its `bookId` is empty while no publication is open. */
    getReqParams: (_state: State, store: ReadStore): MaterialsRequest =>
      MaterialsRequest.createBuilder()
        .setAppMode(store.getters['ContextStore/appModeGetter'])
        .setBookId(store.getters['OpenParameterStore/getPublicationId'])
        .build(),
    getSelectedLocator: read('selectedLocator'),
    getMaterialsLoaded: read('materialsLoaded'),
    beforeParaMaterialsByParaId:
      (_state: State) =>
      (_paraId: string): ParagraphMaterialView[] | undefined =>
        undefined,
    afterParaMaterialsByParaId:
      (_state: State) =>
      (_paraId: string): ParagraphMaterialView[] | undefined =>
        undefined,
  },
  mutations: {
    changeMaterialsLoaded: write('materialsLoaded'),
    setSelectedLocator: write('selectedLocator'),
    setLostRequest: write('lostRequest'),
  },
  actions: {
    /** When nothing can be read, what is there stays, and marks can be made all the same. */
    async initMaterials(store: ActionStore<State>, request: InitRequest): Promise<void> {
      const { bookId } = request.reqParams
      store.commit('MaterialsStore/setLostRequest', null)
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
    },
    async loadLostMaterials(store: ActionStore<State>): Promise<void> {
      const { lostRequest } = store.state
      if (lostRequest) await store.dispatch('MaterialsStore/initMaterials', lostRequest)
    },
    async clearMaterials(store: ActionStore<State>): Promise<void> {
      await store.dispatch('MaterialsStore/changeMaterialsLoaded', false)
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
    async changeEssayText(_store: ActionStore<State>, _change: { essay: MaterialRecord }): Promise<void> {},
    async completeEssay(_store: ActionStore<State>, _change: { essay: MaterialRecord }): Promise<void> {},
    async deleteEssayTask(_store: ActionStore<State>, _task: { essay: MaterialRecord }): Promise<void> {},
    async deleteQuiz(_store: ActionStore<State>, _task: { quizToDelete: MaterialRecord }): Promise<void> {},
    async deleteFlashcard(
      _store: ActionStore<State>,
      _task: { flashcardToDelete: MaterialRecord },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    MaterialsStore: typeof MaterialsStore
  }
}
