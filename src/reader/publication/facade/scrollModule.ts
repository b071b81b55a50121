import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore } from '@/core/readerStore'
import type { PublicationState } from '@/reader/publication/facade/PublicationState'
import { createScrollStrategy } from '@/reader/publication/scrolling/createScrollStrategy'
import type {
  ScrollStrategy,
  ScrollStrategyName,
  ViewportSides,
  VisibleArea,
} from '@/reader/publication/scrolling/ScrollStrategy'
import type { InTextLocator } from '@/reader/text/LocatorModel'

type Store = ActionStore<PublicationState>

const logger = getLogger('PublicationStore')

/** Getters for the scroll strategy. Those that measure the page return a function, because Vue would cache a value. */
export const scrollGetters = {
  checkPointInViewPort:
    ({ scrollConstants }: PublicationState) =>
    (x: number, y: number): boolean =>
      scrollConstants.isPointInViewPort(x, y),
  getInViewPortParams:
    ({ scrollConstants }: PublicationState) =>
    (x: number, y: number): ViewportSides =>
      scrollConstants.calcInViewPortParams(x, y),
  getScrollElement:
    ({ scrollConstants }: PublicationState) =>
    (): HTMLElement | null =>
      scrollConstants.getScrollElement(),
  getScrollListenerElement:
    ({ scrollConstants }: PublicationState) =>
    (): Window | HTMLElement | null =>
      scrollConstants.getScrollListenerElement(),
  getScrollContainer: (_state: PublicationState) => (): HTMLElement | null =>
    document.querySelector<HTMLElement>(`.${AppConstants.SCROLL_BLOCK_CLASS}`),
  getScrollElementSelector: ({ scrollConstants }: PublicationState): string =>
    scrollConstants.getScrollElSelector(),
  getScrollClassName: ({ scrollConstants }: PublicationState): string => scrollConstants.getScrollClassName(),
  getScrollAreaSelector: ({ scrollConstants }: PublicationState): string =>
    `.${scrollConstants.getScrollAreaClassName()}`,
  getElementYPos:
    ({ scrollConstants }: PublicationState) =>
    (element: Element): number =>
      scrollConstants.getElementYPos(element),
  getElementTopOffset:
    ({ scrollConstants }: PublicationState) =>
    (clientY: number): number =>
      scrollConstants.getElementTopOffset(clientY),
  getViewportRect:
    ({ scrollConstants }: PublicationState) =>
    (): DOMRect | undefined =>
      scrollConstants.getViewportRect(),
  getVisibleArea:
    ({ scrollConstants }: PublicationState) =>
    (): VisibleArea =>
      scrollConstants.getVisibleArea(),
  getScrollTopAbsolutePos:
    ({ scrollConstants }: PublicationState) =>
    (): number =>
      scrollConstants.correctionForAbsPosition(),
  getThirdScreenLocator:
    ({ scrollConstants }: PublicationState) =>
    (): InTextLocator =>
      scrollConstants.getThirdScreenLocator(),
  isNeedReposition: ({ scrollConstants }: PublicationState): boolean => scrollConstants.getNeedReposition(),
  isHtmlStrategy: ({ scrollConstants }: PublicationState): boolean =>
    scrollConstants.strategy === 'onHtmlScroll',
}

export const scrollMutations = {
  setScrollConstants(state: PublicationState, strategy: ScrollStrategy): void {
    state.scrollConstants = strategy
  },
  setIsViewModeToScrollConstants(state: PublicationState, isViewMode: boolean): void {
    state.scrollConstants.isViewMode = isViewMode
  },
}

export const scrollActions = {
  async setScrollStrategy(
    store: Store,
    { strategy, isViewMode }: { strategy: ScrollStrategyName; isViewMode?: boolean },
  ): Promise<void> {
    store.commit('PublicationStore/setScrollConstants', createScrollStrategy(strategy, isViewMode))
  },
  /** Lets the whole page scroll. On iOS 12.4, which cannot do that smoothly, an element in the page scrolls. */
  async setPublicationScrollStategy(store: Store): Promise<void> {
    const strategy = store.getters['ContextStore/isIos12_4'] ? 'onElementScroll' : 'onHtmlScroll'
    logger.info(`Set scroll strategy: ${strategy}`)
    await store.dispatch('PublicationStore/setScrollStrategy', { strategy })
  },
  async setBookPreviewScrollStrategy(store: Store): Promise<void> {
    await store.dispatch('PublicationStore/setScrollStrategy', {
      strategy: 'onElementScroll',
      isViewMode: true,
    })
  },
  /** Creates the scroll strategy again after the state was restored from JSON, where it has lost its methods. */
  async transformToClientData(store: Store): Promise<void> {
    await store.dispatch('PublicationStore/setScrollStrategy', store.state.scrollConstants)
  },
}
