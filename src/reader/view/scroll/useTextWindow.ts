import {
  computed,
  type ComputedRef,
  onScopeDispose,
  ref,
  shallowRef,
  type ShallowRef,
  useId,
  watch,
} from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { whenPainted } from '@/core/utilities/whenPainted'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { ContentRequestFactory } from '@/reader/publication/ContentRequest'
import { countParagraphsPerScreen } from '@/reader/publication/countParagraphsPerScreen'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { createTextLoader } from '@/reader/view/scroll/createTextLoader'
import { createMissingTextRequest } from '@/reader/view/scroll/createMissingTextRequest'
import type { ScrollTarget } from '@/reader/view/scroll/ScrollTarget'
import type { ScrollParams } from '@/reader/view/scroll/ScrollParams'
import { useRenderedRange } from '@/reader/view/scroll/useRenderedRange'

export interface TextWindow {
  /** The rendered paragraphs. */
  scrollItems: ComputedRef<ParagraphItem[]>
  /** Their positions in the publication; `endPosition` is not included. */
  startPosition: ComputedRef<number>
  endPosition: ComputedRef<number>
  totalItems: ComputedRef<number>
  /** Undefined until there is text to scroll to. */
  scrollTarget: ShallowRef<ScrollTarget | undefined>
  /**
   * Changes when the list component must be created again: when the user opens another position, for example with a
   * link, after their notes are loaded. Because the book header is then new, too, the text is shown even if another tab
   * of the header was open.
   */
  listKey: ShallowRef<number>
  /** False when the user has opened another publication. This one then stays visible for a moment. */
  isPublicationOpen: ComputedRef<boolean>
  /** Loads the text around a position and scrolls there. The position is a paragraph id or a serialized range. */
  openPosition: (position: string) => Promise<void>
  /**
   * Loads the content index, and then the text around the position. `getPosition` is called between the two, because
   * the first paragraph is not known before.
   */
  loadPublication: (loadContentIndex: () => Promise<void>, getPosition: () => string) => Promise<void>
  /** Renders and loads more paragraphs in the direction in which the user scrolls. */
  followScroll: (params: ScrollParams) => void
  /** Loads text that is missing around the reading position, for example because a request has failed. */
  loadMissingText: () => Promise<void>
}

/** A position whose text must be loaded before it can be shown. */
interface PositionRequest {
  /** A paragraph id or a serialized range. */
  position: string
  /** Set if the user has scrolled there. Undefined if they have opened the position, for example with a link. */
  scroll?: { top: number; isToEnd: boolean }
}

const logger = getLogger('BookScroll')

/** Number of paragraphs before and after the first visible one while a compilation is edited. They fill the screen. */
const COUNT_PER_SIDE_WHILE_EDITING = 24

/**
 * Provides the rendered paragraphs of a publication, which are only those around the reading position, and loads their
 * text.
 *
 * `showPosition` replaces them when the text moves to another position: because the user has opened the position, for
 * example with a link, or has scrolled past all rendered paragraphs. It loads the first screen, makes the list scroll
 * there, and then loads the text around it. While the user scrolls through the rendered text, `followScroll` adds
 * paragraphs.
 */
export function useTextWindow(publicationId: string, onError: (error: unknown) => void): TextWindow {
  const store = useAppStore()
  const { getters } = store
  let isUnmounted = false
  const loader = createTextLoader(store, (error) => {
    if (!isUnmounted) onError(error)
  })

  /** True until `loadPublication` has loaded the text at the opened position. */
  const isPublicationLoading = ref(true)
  const scrollTarget = shallowRef<ScrollTarget>()
  const listKey = shallowRef(0)
  /** The position whose text is being loaded. Undefined when it is shown, or no longer needed. */
  let pendingRequest: PositionRequest | undefined
  /** Resolves when the last call of `showPosition` has ended. */
  let positionLoading = Promise.resolve()
  /** Whether any text was loaded before the last call of `openPosition` or `loadPublication`. */
  let wasTextLoaded = false
  /** Position in the publication of the first visible paragraph. */
  let firstVisibleIndex = 0

  const isPublicationOpen = computed(() => getters['OpenParameterStore/getPublicationId'] === publicationId)
  // When the user opens another publication, the store already contains its paragraphs. The previous value is then
  // kept.
  const allItems = computed<ParagraphItem[]>((previousItems) =>
    isPublicationOpen.value && !isPublicationLoading.value
      ? getters['PublicationStore/getParagraphItems']
      : (previousItems ?? []),
  )
  const totalItems = computed(() => allItems.value.length)
  const windowSize = computed(() => getters['OpenParameterStore/getRenderedParagraphNumber'])
  const isCompilationEdited = computed(
    () => getters['PublicationStore/isCompilationOpen'] && getters['CompilationsStore/getIsEditMode'],
  )
  // The number is small while a compilation is edited, because moving or removing an excerpt renders all excerpts after
  // it again.
  const countPerSide = computed(() =>
    isCompilationEdited.value ? COUNT_PER_SIDE_WHILE_EDITING : Math.round(windowSize.value / 2),
  )
  const { renderedRange, getWantedRange, updateRenderedRange, renderFirstScreen, allowMoreText } =
    useRenderedRange({ totalItems, countPerSide, getFirstVisibleIndex: () => firstVisibleIndex })
  const startPosition = computed(() => renderedRange.value.start)
  const endPosition = computed(() => Math.min(renderedRange.value.end, totalItems.value))
  const scrollItems = computed(() => allItems.value.slice(startPosition.value, endPosition.value))

  /**
   * Loads `count` paragraphs before and after a position. Waits for the running requests first, and does nothing if the
   * text is no longer wanted by then.
   */
  async function loadTextAround(
    position: string,
    count: number,
    isStillWanted: () => boolean,
  ): Promise<void> {
    await loader.whenIdle()
    if (!isStillWanted()) return
    await loader.loadText(
      ContentRequestFactory.topBottomContentRequest(publicationId, position, count, false),
    )
  }

  /** Waits until the visible paragraphs are painted. Then loads and renders those around them, the nearest first. */
  async function loadSurroundingText(isStillWanted: () => boolean): Promise<void> {
    await whenPainted()
    allowMoreText()
    for (const count of [Math.round(windowSize.value / 2), windowSize.value]) {
      if (!isStillWanted()) return
      await loadTextAround(allItems.value[firstVisibleIndex]?.id ?? '', count, isStillWanted)
      if (isStillWanted()) updateRenderedRange()
    }
  }

  function findParagraphIndex(position: string): number {
    const paraId = ContentDomUtils.locatorToParaId(position)
    return allItems.value.findIndex(({ id }) => id === paraId)
  }

  /** Returns whether the user could already see the text when they opened the position. */
  const wasTextVisible = (): boolean =>
    wasTextLoaded &&
    // `isScrollStabled` is only set when the notes are loaded, but the user can choose other positions before that.
    // `isApplyAllParams` is set earlier: when the book has reached its first position.
    (getters['PublicationStore/isScrollStabled'] || getters['PublicationStore/isApplyAllParams'])

  function createScrollTarget({ position, scroll }: PositionRequest): ScrollTarget {
    const paragraph = { scrollParaId: position, startIndex: firstVisibleIndex }
    if (scroll) {
      return {
        ...paragraph,
        openOffset: 0,
        requiredLocator: '',
        skipsHeader: false,
        fixedScrollTop: scroll.top,
        scrollsToEnd: scroll.isToEnd,
      }
    }
    return {
      ...paragraph,
      openOffset: getters['OpenParameterStore/getOpenOffset'],
      requiredLocator: getters['OpenParameterStore/getRequiredLocator'],
      // Without a paragraph, the book was opened at its header, for example again after an update.
      skipsHeader:
        (wasTextVisible() && getters['OpenParameterStore/getParaId'] !== '') ||
        getters['OpenParameterStore/isSearchNavigationOpen'],
    }
  }

  /** Loads and renders the text at a position, and makes it the new scroll target. */
  async function showPosition(request: PositionRequest): Promise<void> {
    const { position, scroll } = request
    pendingRequest = request
    const isStillWanted = () => pendingRequest === request && isPublicationOpen.value
    const screenCount = countParagraphsPerScreen(store)
    if (getters['PublicationStore/isContentReady']) await loadTextAround(position, screenCount, isStillWanted)
    else logger.warn(`Publication content not ready: ${position} publicationId:${publicationId}`)
    if (!isStillWanted()) return

    pendingRequest = undefined
    isPublicationLoading.value = false
    firstVisibleIndex = Math.max(findParagraphIndex(position), 0)
    renderFirstScreen(screenCount)
    const target = createScrollTarget(request)
    scrollTarget.value = target
    void loadSurroundingText(() => scrollTarget.value === target && isPublicationOpen.value)
    const isOpenedLater = !scroll && getters['PublicationStore/isScrollStabled']
    if (isOpenedLater) listKey.value += 1
    // Checks whether the window is wide enough for notes in the margin. `BookScroll` does the same when its size
    // changes.
    store.commit('ReadingSettingsStore/recalculateCanShowMarginNotes')
  }

  /** Shows the text at a position that the user has opened, for example with a link or in the table of contents. */
  function initScroll(position: string): Promise<void> {
    logger.info(`initScroll by paraId: ${position}`)
    positionLoading = showPosition({ position })
    return positionLoading
  }

  /** Shows the text at the position to which the user has scrolled, far from the rendered paragraphs. */
  function showScrolledPosition({ offset, height, wantedEnd }: ScrollParams): void {
    const ends = { first: 0, last: totalItems.value - 1 }
    const estimatedIndex = Math.round((offset * totalItems.value) / height) || 0
    const index = wantedEnd ? ends[wantedEnd] : estimatedIndex
    const position = getters['PublicationStore/getParaIdByIndex'](publicationId, index)
    const scroll = { top: offset, isToEnd: wantedEnd === 'last' }
    if (position) positionLoading = showPosition({ position, scroll })
  }

  function rememberIfTextWasLoaded(): void {
    wasTextLoaded ||= allItems.value.some(({ paragraph }) => paragraph !== undefined)
  }

  function openPosition(position: string): Promise<void> {
    rememberIfTextWasLoaded()
    return initScroll(position)
  }

  async function loadPublication(
    loadContentIndex: () => Promise<void>,
    getPosition: () => string,
  ): Promise<void> {
    // Must be called before loading starts. After a failed first load, two new attempts can overlap, and each of them
    // must be treated as a first load.
    rememberIfTextWasLoaded()
    isPublicationLoading.value = true
    await loadContentIndex()
    await initScroll(getPosition())
  }

  function followScroll(params: ScrollParams): void {
    if (params.isTooFar) {
      // If the user has opened a position, for example with a link, this scroll may be older and must not replace it.
      const isOpeningPosition = pendingRequest !== undefined && !pendingRequest.scroll
      if (!isOpeningPosition) showScrolledPosition(params)
      return
    }
    // The user has scrolled back to the rendered text, so the distant position is no longer needed.
    if (pendingRequest?.scroll) pendingRequest = undefined
    firstVisibleIndex = params.startIndex
    if (params.renderDirection) updateRenderedRange()
    // While other text is being loaded, this request is left out. `loadMissingText` makes up for that when the user
    // stops scrolling.
    const textRequest = createMissingTextRequest(allItems.value, params, publicationId, windowSize.value)
    if (textRequest && !loader.isLoading()) void loader.loadText(textRequest)
  }

  async function loadMissingText(): Promise<void> {
    await loader.whenIdle()
    const paraId = allItems.value[firstVisibleIndex]?.id
    const { start, end } = getWantedRange()
    const isTextMissing = allItems.value.slice(start, end).some(({ paragraph }) => paragraph === undefined)
    if (paraId && isTextMissing) await loadTextAround(paraId, windowSize.value, () => isPublicationOpen.value)
  }

  /** Failed requests are not repeated automatically, so this is done when loading is possible again. */
  function retryLoading(canLoad: boolean): void {
    if (canLoad) void positionLoading.then(loadMissingText)
  }
  const listenerId = `text window ${useId()}`
  // `ContextStore/isOnline` only reports changes. `OnlineStatusMonitor` also calls its listeners when the status is the
  // same as before. That is necessary because a request may fail after the device is online again.
  OnlineStatusMonitor.register({ id: listenerId, notifyFn: retryLoading })
  // Phones cancel the requests of applications in the background.
  watch(() => !getters['ContextStore/isAppInBackground'], retryLoading)

  onScopeDispose(() => {
    isUnmounted = true
    pendingRequest = undefined
    OnlineStatusMonitor.unregister(listenerId)
  })

  return {
    scrollItems,
    startPosition,
    endPosition,
    totalItems,
    scrollTarget,
    listKey,
    isPublicationOpen,
    openPosition,
    loadPublication,
    followScroll,
    loadMissingText,
  }
}
