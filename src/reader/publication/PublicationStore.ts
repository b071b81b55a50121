import { pickBy } from 'es-toolkit'
import type { RouteLocationRaw } from 'vue-router'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { type PublicationType, PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'
import type { BookSeo } from '@/library/records/BookSeo'
import type { ScrollEvent } from '@/reader/publication/events/ScrollEvent'
import { alignmentGetters } from '@/reader/publication/facade/alignmentGetters'
import {
  dispatchToTypeStore,
  forwardedActions,
  forwardedGetters,
} from '@/reader/publication/facade/forwardToTypeStore'
import { getReturnRoute } from '@/reader/publication/facade/getReturnRoute'
import { createPublicationState, type PublicationState } from '@/reader/publication/facade/PublicationState'
import { openingActions } from '@/reader/publication/facade/openingActions'
import { quoteGetters } from '@/reader/publication/facade/quoteGetters'
import { scrollActions, scrollGetters, scrollMutations } from '@/reader/publication/facade/scrollModule'
import { selectionActions } from '@/reader/publication/facade/selectionActions'
import { updateActions } from '@/reader/publication/facade/updateActions'
import type { TypeStoreName } from '@/reader/publication/PublicationTypeStore'
import type { OffsetPair } from '@/reader/text/stableOffsets'

type Store = ActionStore<PublicationState>

const logger = getLogger('PublicationStore')

const typeStores: Partial<Record<PublicationType | '', TypeStoreName>> = {
  [PublicationTypes.BOOK]: 'BookStore',
  [PublicationTypes.COMPILATION]: 'CompilationsStore',
}

const { read, write } = createFieldAccessors<PublicationState>()

/**
 * The open publication. Its metadata, text and narration data are in the store for its type, which is called the type
 * store: `BookStore` or `CompilationsStore`. This module forwards most getters and actions to it. The module itself
 * contains the scroll strategy, and the flags and events that the components of the reader share.
 */
export const PublicationStore = {
  state: createPublicationState,
  getters: {
    ...forwardedGetters,
    ...alignmentGetters,
    ...scrollGetters,
    ...quoteGetters,

    getStoreName: read('storeName'),
    getStoreNameByPublicationType:
      (_state: PublicationState) =>
      (type: PublicationType | ''): TypeStoreName | undefined => {
        if (!typeStores[type]) logger.error(`Get store name for type ${type} failed`)
        return typeStores[type]
      },
    isCompilationOpen: ({ storeName }: PublicationState): boolean => storeName === 'CompilationsStore',
    getBookSeo: ({ storeName }: PublicationState, store: ReadStore): BookSeo | null =>
      storeName === 'BookStore' ? store.getters['BookStore/getBookSeo'] : null,
    /** The number of paragraphs of the open publication, like `contentLength`. */
    geTotalContentItemCount: (_state: PublicationState, store: ReadStore): number =>
      store.getters['PublicationStore/getParagraphItems'].length,
    getParaWordsStableOffsets:
      ({ wordsStableOffsets }: PublicationState) =>
      (publicationId: string, paraId: string): OffsetPair[] | null =>
        wordsStableOffsets[publicationId]?.[paraId] ?? null,
    /** Returns the route for the reader's back button. */
    getPreviousRoute: (_state: PublicationState, store: ReadStore): RouteLocationRaw => {
      const visitedRoute = store.getters['ContextStore/getPreviousNotBookRoute']
      // After the page was loaded again, only the session storage still contains the route.
      const storedRoute = SessionStorageJson.get('previousRoute') as { name?: string } | null
      const isCompilationOpen = store.getters['PublicationStore/isCompilationOpen']
      const language = store.getters['PublicationStore/getMeta']()?.language
      return getReturnRoute(
        (visitedRoute?.name ? visitedRoute : storedRoute) ?? {},
        isCompilationOpen,
        language,
      )
    },

    isApplyAllParams: read('isApplyAllParams'),
    isTransitionOver: read('transitionOver'),
    isScrollStabled: read('isScrollStabled'),
    isRotateScroll: read('rotateScroll'),
    getIsAudioStartPlaying: read('isAudioStartPlaying'),
    getSkipCurrentLocatorChange: read('skipCurrentLocatorChange'),
    getScrollEvent: read('scrollEvent'),
    getMetaBlockHeigth: read('metaBlockHeigth'),
    getParaPlayButtonPressed: read('paraPlayButtonPressed'),
    getFabButtonPressed: read('fabButtonPressed'),
    getIsFABDisabled: read('isFABDisabled'),
    getIsShownTextSelection: read('isShownTextSelection'),
    getAnimateScroll: read('animateScroll'),
    getFractionalScrollRemainder: read('fractionalScrollRemainder'),
    getScrubberPositionLineByLineMode: read('scrubberPositionLineByLineMode'),
  },
  mutations: {
    ...scrollMutations,
    setStoreName: write('storeName'),
    setBegunReading: write('begunReading'),
    /** Resets the state, except for the scroll strategy and `keptFields`. */
    destroyState(state: PublicationState, keptFields: string[]): void {
      const shouldReset = (_value: unknown, field: string) =>
        field !== 'scrollConstants' && !keptFields.includes(field)
      Object.assign(state, pickBy(createPublicationState(), shouldReset))
    },
    setBookScrollEvent(state: PublicationState, event: ScrollEvent): void {
      state.scrollEvent = event
    },
    setWordsStableOffsets(
      state: PublicationState,
      payload: { publicationId: string; paraId: string; wordsStableOffsets: OffsetPair[] },
    ): void {
      const paragraphs = (state.wordsStableOffsets[payload.publicationId] ??= {})
      paragraphs[payload.paraId] = payload.wordsStableOffsets
    },
    cleanWordsStableOffsets(state: PublicationState): void {
      state.wordsStableOffsets = {}
    },
    /** Stores the scroll animation that is running, so that it can be stopped. */
    setAnimateScroll: write('animateScroll'),
    setIsApplyAllParams: write('isApplyAllParams'),
    setTransitionOver: write('transitionOver'),
    setIsScrollStabled: write('isScrollStabled'),
    setRotateScroll: write('rotateScroll'),
    setIsAudioStartPlaying: write('isAudioStartPlaying'),
    setSkipCurrentLocatorChange: write('skipCurrentLocatorChange'),
    setMetaBlockHeigth: write('metaBlockHeigth'),
    setParaPlayButtonPressed: write('paraPlayButtonPressed'),
    setFabButtonPressed: write('fabButtonPressed'),
    setIsFABDisabled: write('isFABDisabled'),
    setIsShownTextSelection: write('isShownTextSelection'),
    updateFractionalScrollRemainder: write('fractionalScrollRemainder'),
    updateScrubberPositionLineByLineMode: write('scrubberPositionLineByLineMode'),
  },
  actions: {
    ...forwardedActions,
    ...scrollActions,
    ...selectionActions,
    ...updateActions,
    ...openingActions,

    /** Chooses the type store. Must be called before the getters and actions that are forwarded to it. */
    async setStoreNameByPubType(store: Store, type: PublicationType | ''): Promise<void> {
      const storeName = typeStores[type] ?? ''
      if (!storeName) logger.error(`Get unsupported publicationType:${type}`)
      store.commit('PublicationStore/setStoreName', storeName)
    },
    /** Resets this module and the type store, except for the state fields `keptFields`. */
    async destroyPublicationState(store: Store, keptFields: string[] = []): Promise<void> {
      // `destroyState` resets this field, too.
      const { storeName } = store.state
      store.commit('PublicationStore/destroyState', keptFields)
      if (storeName) await dispatchToTypeStore(store, storeName, 'destroyPublicationState', keptFields)
    },
    /** Does nothing itself: the reader subscribes to this action and then clears the text selection. */
    async resetSelectionTrigger(_store: Store): Promise<void> {},
  },

  async onReaderReset(store: AppStore): Promise<void> {
    const keptFields = store.getters['PublicationStore/getExcludeInitProps']
    await store.dispatch('PublicationStore/destroyPublicationState', keptFields)
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    PublicationStore: typeof PublicationStore
  }
}
