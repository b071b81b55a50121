import '@/compilations/confirmRemovals'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { createBookItemPosition } from '@/library/records/createBookItemPosition'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'
import type {
  PublicationTypeStore,
  TypeStoreActions,
  TypeStoreGetters,
} from '@/reader/publication/PublicationTypeStore'

interface State {
  isEditMode: boolean
}

interface CompilationItem {
  compilationId: string
  paraId: string
  /** Of a section that is not saved yet. */
  clientSortId?: string
}

/** Answers as a compilation without content does. */
const answer =
  <K extends keyof TypeStoreGetters>(_key: K, value: TypeStoreGetters[K]) =>
  (_state: State): TypeStoreGetters[K] =>
    value

const settle =
  <K extends keyof TypeStoreActions>(_key: K, result: ReturnType<TypeStoreActions[K]>) =>
  async (
    _store: ActionStore<State>,
    _payload: Parameters<TypeStoreActions[K]>[0],
  ): Promise<ReturnType<TypeStoreActions[K]>> =>
    result

export const CompilationsStore = {
  state: (): State => ({ isEditMode: false }),
  getters: {
    isEditMode: ({ isEditMode }: State): boolean => isEditMode,
    getEditMeta: (_state: State): CompilationMeta | null => null,
    getCompilationCoverUrl:
      (_state: State) =>
      (_coverFileName: string): string =>
        '',
    getSelectionLinkToShare:
      (_state: State) =>
      (_selection: CompilationItem): string =>
        '',
    getMeta: answer('getMeta', () => null),
    getMetaView: answer('getMetaView', () => null),
    getBookInfoView: answer('getBookInfoView', () => null),
    getBookLanguage: answer('getBookLanguage', 'en'),
    isCollectionOpen: answer('isCollectionOpen', false),
    getBookItemPosition: answer('getBookItemPosition', () => createBookItemPosition()),
    createCoverPath: answer('createCoverPath', async () => ''),
    getPublicationStyleClassName: answer('getPublicationStyleClassName', (_publicationId, brand) => [
      `${brand}-book-styles`,
      'compilation-book',
    ]),
    getParagraphItems: answer('getParagraphItems', []),
    getParagraphsSummary: answer('getParagraphsSummary', () => ({})),
    getTotalParagraphItems: answer('getTotalParagraphItems', () => 0),
    contentLength: answer('contentLength', 0),
    isContentReady: answer('isContentReady', false),
    isPublicationHasRtl: answer('isPublicationHasRtl', false),
    isCompactData: answer('isCompactData', false),
    getFirstContentParagraph: answer('getFirstContentParagraph', () => 'para_1'),
    getLastContentParagraph: answer('getLastContentParagraph', () => null),
    getParaIdByIndex: answer('getParaIdByIndex', () => null),
    getNextParaId: answer('getNextParaId', () => ''),
    getParaIdFromStartToEnd: answer('getParaIdFromStartToEnd', () => []),
    getMiddleParaIdNum: answer('getMiddleParaIdNum', () => 0),
    getBookIdByParaId: answer('getBookIdByParaId', () => null),
    isElementVoiced: answer('isElementVoiced', () => false),
    getNextVoicedParaId: answer('getNextVoicedParaId', () => null),
    getFirstAudioParagraph: answer('getFirstAudioParagraph', () => ''),
    getParagraphAlignment: answer('getParagraphAlignment', () => undefined),
    getAlignment: answer('getAlignment', {}),
    getAlignmentIndexMap: answer('getAlignmentIndexMap', {}),
    getAudioLinks: answer('getAudioLinks', () => ({})),
    getAudioParaId: answer('getAudioParaId', () => ''),
    getPauseMsByParaId: answer('getPauseMsByParaId', () => 0),
    hasPauseMap: answer('hasPauseMap', false),
    isAudioReady: answer('isAudioReady', () => false),
    getExcludeInitProps: answer('getExcludeInitProps', []),
    getIsEditMode: ({ isEditMode }: State): boolean => isEditMode,
  },
  mutations: {
    setIsEditMode(state: State, isEditMode: boolean): void {
      state.isEditMode = isEditMode
    },
    updateMetaInfo(_state: State, _texts: { title: string; description: string }): void {},
  },
  actions: {
    readMeta: settle('readMeta', null),
    fetchBookSeo: settle('fetchBookSeo', null),
    saveMetaData: settle('saveMetaData', undefined),
    initPublicationContent: settle('initPublicationContent', undefined),
    getContentByContentRequest: settle('getContentByContentRequest', undefined),
    compactStore: settle('compactStore', undefined),
    initPublicationAudio: settle('initPublicationAudio', undefined),
    getBookAlignmentByContentRequest: settle('getBookAlignmentByContentRequest', undefined),
    getAudioSourceLink: settle('getAudioSourceLink', ''),
    destroyPublicationState: settle('destroyPublicationState', undefined),
    async initCompilations(_store: ActionStore<State>): Promise<void> {},
    async create(
      _store: ActionStore<State>,
      _compilation: { compilation: object; selections?: object[] },
    ): Promise<void> {},
    async remove(_store: ActionStore<State>, _compilationId: string): Promise<void> {},
    async copy(_store: ActionStore<State>, _compilationId: string): Promise<void> {},
    /** Asks the user into which compilation the selection goes. */
    async addSelectionToCompilation(
      _store: ActionStore<State>,
      _addition: { selection: CompilationSelection | CompilationSelection[] },
    ): Promise<void> {},
    async removeSelection(_store: ActionStore<State>, _selection: CompilationItem): Promise<void> {},
    async duplicateSelection(_store: ActionStore<State>, _selection: CompilationItem): Promise<void> {},
    async moveSelectionUp(_store: ActionStore<State>, _item: CompilationItem): Promise<void> {},
    async moveSelectionDown(_store: ActionStore<State>, _item: CompilationItem): Promise<void> {},
    async moveToSection(
      _store: ActionStore<State>,
      _place: { paraId: string; sectionId: string },
    ): Promise<void> {},
    async appendSelectionHandler(
      _store: ActionStore<State>,
      _addition: { compilationId: string; selection: object; bookId: string },
    ): Promise<void> {},
    async appendSection(
      _store: ActionStore<State>,
      _addition: { compilationId: string; selection: object },
    ): Promise<void> {},
    async updateSectionTitle(
      _store: ActionStore<State>,
      _section: { compilationId: string; paraId: string; title: string },
    ): Promise<void> {},
  },

  onDocuments: (store: AppStore): Promise<void> => store.dispatch('CompilationsStore/initCompilations'),
  onReaderReset(store: AppStore): void {
    store.commit('CompilationsStore/setIsEditMode', false)
  },
} satisfies PublicationTypeStore

declare module '@/core/store' {
  interface LateStoreModules {
    CompilationsStore: typeof CompilationsStore
  }
}
