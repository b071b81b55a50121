import { isEqual } from 'es-toolkit'
import {
  computed,
  type ComputedRef,
  nextTick,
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
import { moveRangeTowards, type RenderedRange, getRangeAround } from '@/reader/view/scroll/RenderedRange'
import { createTextLoader } from '@/reader/view/scroll/createTextLoader'
import { createMissingTextRequest } from '@/reader/view/scroll/createMissingTextRequest'
import type { ScrollTarget } from '@/reader/view/scroll/ScrollTarget'
import type { ScrollParams } from '@/reader/view/scroll/ScrollParams'
import { textPrinter } from '@/reader/view/scroll/textPrinter'

export interface TextWindow {
  /** The rendered paragraphs. */
  scrollItems: ComputedRef<ParagraphItem[]>
  /** Their positions in the publication; `endPosition` is not included. */
  startPosition: ComputedRef<number>
  endPosition: ComputedRef<number>
  totalItems: ComputedRef<number>
  /** Undefined until there is text to scroll to. */
  scrollTarget: ShallowRef<ScrollTarget | undefined>
  /** When it changes, the list component must be created again. */
  listKey: ShallowRef<number>
  /** False when the user has opened another publication. This one then stays visible for a moment. */
  isPublicationOpen: ComputedRef<boolean>
  /** Loads the text around a position and scrolls there. The position is a paragraph id or a serialized range. */
  openPosition: (position: string) => Promise<void>
  /** Loads the content index, and then the text around the position. */
  loadPublication: (loadContentIndex: () => Promise<void>, getPosition: () => string) => Promise<void>
  /** Renders and loads more paragraphs in the direction in which the user scrolls. */
  followScroll: (params: ScrollParams) => void
  /** Loads text that is missing around the reading position, for example because a request has failed. */
  loadMissingText: () => Promise<void>
}

const logger = getLogger('BookScroll')

/** Rendering more paragraphs than this in one frame could delay it. */
const PARAGRAPHS_PER_FRAME = 4
/**
 * If more paragraphs than this are missing because the user scrolls fast, twice as many are rendered in each frame. A
 * delayed frame is better than an empty screen.
 */
const FAR_BEHIND_COUNT = 30
/** Number of paragraphs before and after the first visible one while a compilation is edited. They fill the screen. */
const REACH_WHILE_EDITING = 24

/**
 * Chooses which paragraphs of a publication are rendered: only those around the reading position. Also loads their
 * text.
 */
export function useTextWindow(publicationId: string, onError: (error: unknown) => void): TextWindow {
  const store = useAppStore()
  const { getters } = store
  let isUnmounted = false
  const loader = createTextLoader(store, (error) => !isUnmounted && onError(error))

  const renderedRange = shallowRef<RenderedRange>({ start: 0, end: 0 })
  const scrollTarget = shallowRef<ScrollTarget>()
  const listKey = shallowRef(0)
  const isIndexLoading = ref(true)
  /**
   * Set while the text of a new position is loaded. `isFromScroll` is true if the user has scrolled there, and false if
   * they have opened it, for example with a link.
   */
  let pendingPosition: { isFromScroll: boolean } | undefined
  /** Resolves when the last call of `showPosition` has ended. */
  let positionLoading = Promise.resolve()
  /** Whether any text was loaded before the last call of `openPosition` or `loadPublication`. */
  let wasTextLoaded = false
  /** Position in the publication of the first visible paragraph. */
  let topIndex = 0
  let animationFrame = 0
  /** False until the text of a new position is painted. Until then, only the paragraphs on the screen are rendered. */
  let isPositionPainted = false

  const isPublicationOpen = computed(() => getters['OpenParameterStore/getPublicationId'] === publicationId)
  // When the user opens another publication, the store already contains its paragraphs. The previous value is then
  // kept.
  const allItems = computed<ParagraphItem[]>((previousItems) =>
    isPublicationOpen.value && !isIndexLoading.value
      ? getters['PublicationStore/getParagraphItems']
      : (previousItems ?? []),
  )
  const totalItems = computed(() => allItems.value.length)
  const windowSize = computed(() => getters['OpenParameterStore/getRenderedParagraphNumber'])
  const startPosition = computed(() => renderedRange.value.start)
  const endPosition = computed(() => Math.min(renderedRange.value.end, totalItems.value))
  const scrollItems = computed(() => allItems.value.slice(startPosition.value, endPosition.value))

  let isPrinting = false
  const isCompilationEdited = computed(
    () => getters['PublicationStore/isCompilationOpen'] && getters['CompilationsStore/getIsEditMode'],
  )
  // The number of paragraphs before and after the first visible one. It is small while a compilation is edited, because
  // moving or removing an excerpt renders all excerpts after it again.
  const reach = computed(() =>
    isCompilationEdited.value ? REACH_WHILE_EDITING : Math.round(windowSize.value / 2),
  )
  const getWantedRange = (): RenderedRange =>
    isPrinting ? { start: 0, end: totalItems.value } : getRangeAround(topIndex, reach.value, totalItems.value)

  /** Adds and removes a few paragraphs in each frame, until those around the reading position are rendered. */
  function updateRenderedRange(): void {
    cancelAnimationFrame(animationFrame)
    if (!isPositionPainted) return
    const wantedRange = getWantedRange()
    const { start, end } = renderedRange.value
    const distance = Math.max(Math.abs(wantedRange.start - start), Math.abs(wantedRange.end - end))
    const step = distance > FAR_BEHIND_COUNT ? 2 * PARAGRAPHS_PER_FRAME : PARAGRAPHS_PER_FRAME
    renderedRange.value = moveRangeTowards(renderedRange.value, wantedRange, step)
    if (!isEqual(renderedRange.value, wantedRange)) {
      animationFrame = requestAnimationFrame(updateRenderedRange)
    }
  }

  async function loadTextAround(
    position: string,
    isStillWanted: () => boolean,
    count = windowSize.value,
  ): Promise<void> {
    await loader.whenIdle()
    if (!isStillWanted()) return
    await loader.loadText(
      ContentRequestFactory.topBottomContentRequest(publicationId, position, count, false),
    )
  }

  /** Waits until the visible paragraphs are painted. Then loads and renders those around them, the nearest first. */
  async function loadSurroundingText(isStillWanted: () => boolean): Promise<void> {
    isPositionPainted = false
    await whenPainted()
    isPositionPainted = true
    for (const count of [Math.round(windowSize.value / 2), windowSize.value]) {
      if (!isStillWanted()) return
      await loadTextAround(allItems.value[topIndex]?.id ?? '', isStillWanted, count)
      if (isStillWanted()) updateRenderedRange()
    }
  }

  /**
   * Loads and renders the text at a position, and makes it the new scroll target. `fixedScrollTop` is set if the user
   * has scrolled there. The scroll position then stays as it is.
   */
  async function showPosition(
    position: string,
    fixedScrollTop?: number,
    scrollsToEnd = false,
  ): Promise<void> {
    const isFromScroll = fixedScrollTop !== undefined
    const request = (pendingPosition = { isFromScroll })
    const isStillWanted = () => pendingPosition === request && isPublicationOpen.value
    const firstCount = countParagraphsPerScreen(store)
    if (getters['PublicationStore/isContentReady']) await loadTextAround(position, isStillWanted, firstCount)
    else logger.warn(`Publication content not ready: ${position} publicationId:${publicationId}`)
    if (!isStillWanted()) return

    pendingPosition = undefined
    isIndexLoading.value = false
    const paraId = ContentDomUtils.locatorToParaId(position)
    topIndex = Math.max(
      allItems.value.findIndex(({ id }) => id === paraId),
      0,
    )
    renderedRange.value = getRangeAround(topIndex, firstCount, totalItems.value)
    cancelAnimationFrame(animationFrame)

    const isStable = getters['PublicationStore/isScrollStabled']
    // `isScrollStabled` is only set when the notes are loaded, but the user can choose other positions before that.
    // `isApplyAllParams` is set earlier: when the book has reached its first position.
    const wasBookVisible = wasTextLoaded && (isStable || getters['PublicationStore/isApplyAllParams'])
    const target: ScrollTarget = {
      scrollParaId: position,
      startIndex: topIndex,
      openOffset: isFromScroll ? 0 : getters['OpenParameterStore/getOpenOffset'],
      requiredLocator: isFromScroll ? '' : getters['OpenParameterStore/getRequiredLocator'],
      skipsHeader: !isFromScroll && (wasBookVisible || getters['OpenParameterStore/isSearchNavigationOpen']),
      fixedScrollTop,
      scrollsToEnd,
    }
    scrollTarget.value = target
    void loadSurroundingText(() => scrollTarget.value === target && isPublicationOpen.value)
    if (!isFromScroll && isStable) listKey.value += 1
    store.commit('ReadingSettingsStore/recalculateCanShowMarginNotes')
  }

  function rememberIfTextWasLoaded(): void {
    wasTextLoaded ||= allItems.value.some(({ paragraph }) => paragraph !== undefined)
  }

  /** Shows a position that was opened, for example with a link. */
  function initScroll(position: string): Promise<void> {
    logger.info(`initScroll by paraId: ${position}`)
    positionLoading = showPosition(position)
    return positionLoading
  }

  /** Shows the text at a scroll position that is far from the rendered paragraphs. */
  function showScrolledPosition({ offset, height, wantedEnd }: ScrollParams): void {
    const ends = { first: 0, last: totalItems.value - 1 }
    const index = wantedEnd ? ends[wantedEnd] : Math.round((offset * totalItems.value) / height) || 0
    const paraId = getters['PublicationStore/getParaIdByIndex'](publicationId, index)
    if (paraId) positionLoading = showPosition(paraId, offset, wantedEnd === 'last')
  }

  async function loadMissingText(): Promise<void> {
    await loader.whenIdle()
    const paraId = allItems.value[topIndex]?.id
    const { start, end } = getWantedRange()
    const isTextMissing = allItems.value.slice(start, end).some(({ paragraph }) => paragraph === undefined)
    if (paraId && isTextMissing) await loadTextAround(paraId, () => isPublicationOpen.value)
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
  // The number of paragraphs changes while a compilation is edited.
  watch([totalItems, reach], updateRenderedRange)

  const unregisterPrinting = textPrinter.register(async () => {
    isPrinting = true
    cancelAnimationFrame(animationFrame)
    renderedRange.value = getWantedRange()
    await nextTick()
    return () => {
      isPrinting = false
      updateRenderedRange()
    }
  })

  onScopeDispose(() => {
    isUnmounted = true
    unregisterPrinting()
    pendingPosition = undefined
    cancelAnimationFrame(animationFrame)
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
    openPosition(position) {
      rememberIfTextWasLoaded()
      return initScroll(position)
    },
    async loadPublication(loadContentIndex, getPosition) {
      // Must be called before loading starts. After a failed first load, two new attempts can overlap, and each of them
      // must be treated as a first load.
      rememberIfTextWasLoaded()
      isIndexLoading.value = true
      await loadContentIndex()
      await initScroll(getPosition())
    },
    followScroll(params) {
      if (params.isTooFar) {
        // If the user has opened a position, for example with a link, this scroll may be older and must not replace it.
        if (!pendingPosition || pendingPosition.isFromScroll) showScrolledPosition(params)
        return
      }
      // The user has scrolled back to the rendered text, so the distant position is no longer needed.
      if (pendingPosition?.isFromScroll) pendingPosition = undefined
      topIndex = params.startIndex
      if (params.renderDirection) updateRenderedRange()
      const request = createMissingTextRequest(allItems.value, params, publicationId, windowSize.value)
      if (request && !loader.isLoading()) void loader.loadText(request)
    },
    loadMissingText,
  }
}
