/*
 * Passes getters and actions on to the type store that `storeName` in `PublicationState` selects.
 * `getter` and `action` each take a key and return a handler, which reads the store name only when
 * it runs and then looks up or dispatches the combined key. The two exported objects list these
 * handlers by name. Three members do more than forward: one adds the brand, one marks errors with
 * a type, and one clears word offsets before loading.
 */
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { ActionStore, AppStore, ReadStore } from '@/core/store'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'
import type {
  TypeStoreActions,
  TypeStoreGetters,
  TypeStoreName,
} from '@/reader/publication/PublicationTypeStore'

type Store = ActionStore<PublicationState>

// Both type stores are checked against `PublicationTypeStore`, which the computed keys hide from the compiler.
type AnyDispatch = (key: string, payload: unknown) => Promise<unknown>

/**
 * Joins the names into one key, for example `CompilationsStore/getNextParaId`. The type parameter
 * ties the result to the key, so callers need no cast of their own.
 */
export const getFromTypeStore = <K extends keyof TypeStoreGetters>(
  store: ReadStore,
  storeName: TypeStoreName | '',
  key: K,
): TypeStoreGetters[K] =>
  (store.getters as unknown as Record<string, TypeStoreGetters[K]>)[`${storeName}/${key}`]!

/**
 * The payload type follows from the key, so a wrong payload is a compile error here, although the
 * dispatch itself is untyped.
 */
export const dispatchToTypeStore = <K extends keyof TypeStoreActions>(
  store: AppStore,
  storeName: TypeStoreName | '',
  key: K,
  payload: Parameters<TypeStoreActions[K]>[0],
): Promise<ReturnType<TypeStoreActions[K]>> =>
  (store.dispatch as unknown as AnyDispatch)(`${storeName}/${key}`, payload) as Promise<
    ReturnType<TypeStoreActions[K]>
  >

/**
 * Reads `storeName` from the state at each evaluation, so the result follows a switch to the other
 * type store.
 */
const getter =
  <K extends keyof TypeStoreGetters>(key: K) =>
  ({ storeName }: PublicationState, store: ReadStore): TypeStoreGetters[K] =>
    getFromTypeStore(store, storeName, key)

const action =
  <K extends keyof TypeStoreActions>(key: K) =>
  (store: Store, payload: Parameters<TypeStoreActions[K]>[0]): Promise<ReturnType<TypeStoreActions[K]>> =>
    dispatchToTypeStore(store, store.state.storeName, key, payload)

/**
 * The compiler does not compare a property name with the key passed to `getter`, so the two must
 * be kept the same by hand.
 */
export const forwardedGetters = {
  getMeta: getter('getMeta'),
  getMetaView: getter('getMetaView'),
  getBookInfoView: getter('getBookInfoView'),
  getBookLanguage: getter('getBookLanguage'),
  isCollectionOpen: getter('isCollectionOpen'),
  getBookItemPosition: getter('getBookItemPosition'),
  createCoverPath: getter('createCoverPath'),
  // Callers give only the publication id. The brand, which the type store's getter takes as its
  // second argument, is added here.
  getPublicationStyleClassName:
    ({ storeName }: PublicationState, store: ReadStore) =>
    (publicationId: string): string[] =>
      getFromTypeStore(
        store,
        storeName,
        'getPublicationStyleClassName',
      )(publicationId, store.getters['ContextStore/brand']),

  getParagraphItems: getter('getParagraphItems'),
  getParagraphsSummary: getter('getParagraphsSummary'),
  getTotalParagraphItems: getter('getTotalParagraphItems'),
  contentLength: getter('contentLength'),
  isContentReady: getter('isContentReady'),
  isPublicationHasRtl: getter('isPublicationHasRtl'),
  isCompactData: getter('isCompactData'),
  getFirstContentParagraph: getter('getFirstContentParagraph'),
  getLastContentParagraph: getter('getLastContentParagraph'),
  getParaIdByIndex: getter('getParaIdByIndex'),
  getNextParaId: getter('getNextParaId'),
  getParaIdFromStartToEnd: getter('getParaIdFromStartToEnd'),
  getMiddleParaIdNum: getter('getMiddleParaIdNum'),
  getBookIdByParaId: getter('getBookIdByParaId'),

  isElementVoiced: getter('isElementVoiced'),
  getNextVoicedParaId: getter('getNextVoicedParaId'),
  getFirstAudioParagraph: getter('getFirstAudioParagraph'),
  getParagraphAlignment: getter('getParagraphAlignment'),
  getAudioLinks: getter('getAudioLinks'),
  getAudioParaId: getter('getAudioParaId'),
  getPauseMsByParaId: getter('getPauseMsByParaId'),
  hasPauseMap: getter('hasPauseMap'),
  isAudioReady: getter('isAudioReady'),
  getExcludeInitProps: getter('getExcludeInitProps'),
}

export const forwardedActions = {
  // Resolves with the metadata or null, as the type store returns it. A failure rejects with an
  // `Error` that carries a `type`.
  async readMeta(store: Store, publicationId: string): Promise<PublicationMeta | null> {
    try {
      // Without `await`, a rejected promise would leave the function before `catch` could handle
      // it.
      return await dispatchToTypeStore(store, store.state.storeName, 'readMeta', publicationId)
    } catch (error) {
      // An `Error` is changed in place, so it keeps its message and stack, and a `type` it already
      // had is replaced. Another value is wrapped first: the string `offline` becomes an `Error`
      // with that message.
      throw Object.assign(error instanceof Error ? error : new Error(String(error)), {
        type: ErrorTypes.NETWORK_ERROR,
      })
    }
  },
  fetchBookSeo: action('fetchBookSeo'),
  saveMetaData: action('saveMetaData'),
  // The commit comes first, so no offsets from before the load are left when the new content
  // arrives.
  async initPublicationContent(store: Store, payload: { publicationId: string }): Promise<void> {
    // An update may have moved the words.
    store.commit('PublicationStore/cleanWordsStableOffsets')
    // Awaited but not returned, so callers learn only when loading has ended or that it failed.
    await dispatchToTypeStore(store, store.state.storeName, 'initPublicationContent', payload)
  },
  getContentByContentRequest: action('getContentByContentRequest'),
  compactStore: action('compactStore'),
  initPublicationAudio: action('initPublicationAudio'),
  getBookAlignmentByContentRequest: action('getBookAlignmentByContentRequest'),
  getAudioSourceLink: action('getAudioSourceLink'),
}
