/*
 * Gives callers one set of getters and actions, whichever type store holds the publication.
 * `storeName` in `PublicationState` selects the store: it is joined with a key, so `BookStore` and
 * `getMeta` give `BookStore/getMeta`. The name is read when a getter is evaluated or an action
 * runs, so it must be set before that. Two factories build plain forwarders from lists of keys,
 * and the members written out by hand add a step of their own.
 */
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'
import type {
  TypeStoreActions,
  TypeStoreGetters,
  TypeStoreName,
} from '@/reader/publication/PublicationTypeStore'

type Store = ActionStore<PublicationState>

// TypeScript cannot check store keys that are put together here. They exist in each type store, because it must match
// `PublicationTypeStore`.
type AnyDispatch = (key: string, payload: unknown) => Promise<unknown>

/** Returns the value of a getter of the type store, which is `BookStore` or `CompilationsStore`. */
export const getFromTypeStore = <K extends keyof TypeStoreGetters>(
  store: ReadStore,
  storeName: TypeStoreName | '',
  key: K,
): TypeStoreGetters[K] =>
  (store.getters as unknown as Record<string, TypeStoreGetters[K]>)[`${storeName}/${key}`]!

/** Dispatches an action of the type store, which is `BookStore` or `CompilationsStore`. */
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
 * Keeps the result type of each key separate. With a plain record, every forwarded getter would
 * have the union of all result types.
 */
type ForwardedGetters<K extends keyof TypeStoreGetters> = {
  [Key in K]: (state: PublicationState, store: ReadStore) => TypeStoreGetters[Key]
}
type ForwardedActions<K extends keyof TypeStoreActions> = {
  [Key in K]: (
    store: Store,
    payload: Parameters<TypeStoreActions[Key]>[0],
  ) => Promise<ReturnType<TypeStoreActions[Key]>>
}

/**
 * A forwarder returns the value of the type store's getter as it is. If that value is a function,
 * as with `getMeta`, the caller passes the arguments straight to it. `Object.fromEntries` loses
 * the link between a key and its type, which the cast restores.
 */
const forwardGetters = <K extends keyof TypeStoreGetters>(...keys: K[]): ForwardedGetters<K> =>
  Object.fromEntries(
    keys.map((key) => [
      key,
      ({ storeName }: PublicationState, store: ReadStore) => getFromTypeStore(store, storeName, key),
    ]),
  ) as ForwardedGetters<K>

/**
 * The store name is read inside the handler, so a dispatch that follows a change of `storeName`
 * goes to the newly selected type store.
 */
const forwardActions = <K extends keyof TypeStoreActions>(...keys: K[]): ForwardedActions<K> =>
  Object.fromEntries(
    keys.map((key) => [
      key,
      (store: Store, payload: Parameters<TypeStoreActions[K]>[0]) =>
        dispatchToTypeStore(store, store.state.storeName, key, payload),
    ]),
  ) as ForwardedActions<K>

export const forwardedGetters = {
  ...forwardGetters(
    'getMeta',
    'getMetaView',
    'getBookInfoView',
    'getBookLanguage',
    'isCollectionOpen',
    'getBookItemPosition',
    'createCoverPath',

    'getParagraphItems',
    'getParagraphsSummary',
    'getTotalParagraphItems',
    'contentLength',
    'isContentReady',
    'isPublicationHasRtl',
    'isCompactData',
    'getFirstContentParagraph',
    'getLastContentParagraph',
    'getParaIdByIndex',
    'getNextParaId',
    'getParaIdFromStartToEnd',
    'getMiddleParaIdNum',
    'getBookIdByParaId',

    'isElementVoiced',
    'getNextVoicedParaId',
    'getFirstAudioParagraph',
    'getParagraphAlignment',
    'getAudioLinks',
    'getAudioParaId',
    'getPauseMsByParaId',
    'hasPauseMap',
    'isAudioReady',
    'getExcludeInitProps',
  ),
  // Written out because the type store's getter also takes the brand. The caller passes only the
  // publication id, and the brand is read at each call of the returned function.
  getPublicationStyleClassName:
    ({ storeName }: PublicationState, store: ReadStore) =>
    (publicationId: string): string[] =>
      getFromTypeStore(
        store,
        storeName,
        'getPublicationStyleClassName',
      )(publicationId, store.getters['ContextStore/brand']),
}

export const forwardedActions = {
  ...forwardActions(
    'fetchBookSeo',
    'saveMetaData',
    'getContentByContentRequest',
    'compactStore',
    'initPublicationAudio',
    'getBookAlignmentByContentRequest',
    'getAudioSourceLink',
  ),
  async readMeta(store: Store, publicationId: string): Promise<PublicationMeta | null> {
    try {
      // The `await` keeps a rejection inside this `try`. With a bare `return` of the promise, the
      // error would reach the caller without its `type`.
      return await dispatchToTypeStore(store, store.state.storeName, 'readMeta', publicationId)
    } catch (error) {
      // The page of the reader handles this type of error.
      throw Object.assign(error instanceof Error ? error : new Error(String(error)), {
        type: ErrorTypes.NETWORK_ERROR,
      })
    }
  },
  async initPublicationContent(store: Store, payload: { publicationId: string }): Promise<void> {
    // After an update of the book, the words can have other offsets.
    store.commit('PublicationStore/cleanWordsStableOffsets')
    // If this load fails, the rejection goes on to the caller, and the commit above has already
    // been made.
    await dispatchToTypeStore(store, store.state.storeName, 'initPublicationContent', payload)
  },
}
