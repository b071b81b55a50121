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
  scrollItems: ComputedRef<ParagraphItem[]>
  /** Positions in the publication, the end not included. */
  startPosition: ComputedRef<number>
  endPosition: ComputedRef<number>
  totalItems: ComputedRef<number>
  scrollTarget: ShallowRef<ScrollTarget | undefined>
  /** Another number stands for another list, built from nothing. */
  listKey: ShallowRef<number>
  isPublicationOpen: ComputedRef<boolean>
  /** Goes to a paragraph, or to the start of a range, once its text is there. */
  openPosition: (place: string) => Promise<void>
  /** Loads the list of paragraphs first. */
  loadPublication: (loadIndex: () => Promise<void>, getPlace: () => string) => Promise<void>
  /** Keeps paragraphs and their text ahead of the reader. */
  followScroll: (params: ScrollParams) => void
  /** Whoever rests never looks at missing text. */
  loadMissingText: () => Promise<void>
}

const logger = getLogger('BookScroll')

/** Drawing more paragraphs than this at once could hold up a frame. */
const DRAWN_IN_FRAME = 4
/** So many are still to come when somebody scrolls fast: an uneven frame is better than no text. */
const FAR_BEHIND = 30
/** Enough to fill the screen while excerpts are moved. */
const DRAWN_WHILE_EDITED = 24

/** Of all paragraphs of a publication only a window is drawn, around the place where the reader is. */
export function useTextWindow(publicationId: string, onError: (error: unknown) => void): TextWindow {
  const store = useAppStore()
  const { getters } = store
  let isLeft = false
  const loader = createTextLoader(store, (error) => !isLeft && onError(error))

  const bounds = shallowRef<RenderedRange>({ start: 0, end: 0 })
  const opening = shallowRef<ScrollTarget>()
  const listNumber = shallowRef(0)
  const isIndexLoading = ref(true)
  /** The place whose text is on its way; `isJump` when the reader has scrolled there. */
  let awaited: { isJump: boolean } | undefined
  let arrival = Promise.resolve()
  /** A text that comes at a later try is still opened for the first time. */
  let hasHadText = false
  let topIndex = 0
  let frame = 0
  /** Until then nothing is drawn that lies beyond the screen. */
  let isPlacePainted = false

  // The stores already hold the next publication while this one is still on the screen.
  const isShown = computed(() => getters['OpenParameterStore/getPublicationId'] === publicationId)
  const allItems = computed<ParagraphItem[]>((shown) =>
    isShown.value && !isIndexLoading.value ? getters['PublicationStore/getParagraphItems'] : (shown ?? []),
  )
  const totalItems = computed(() => allItems.value.length)
  const windowSize = computed(() => getters['OpenParameterStore/getRenderedParagraphNumber'])
  const startPosition = computed(() => bounds.value.start)
  const endPosition = computed(() => Math.min(bounds.value.end, totalItems.value))
  const scrollItems = computed(() => allItems.value.slice(startPosition.value, endPosition.value))

  let isPrinted = false
  /** Behind an excerpt that is moved or removed all others are drawn anew. */
  const isEdited = computed(
    () => getters['PublicationStore/isCompilationOpen'] && getters['CompilationsStore/getIsEditMode'],
  )
  const reach = computed(() => (isEdited.value ? DRAWN_WHILE_EDITED : Math.round(windowSize.value / 2)))
  const findGoal = (): RenderedRange =>
    isPrinted ? { start: 0, end: totalItems.value } : getRangeAround(topIndex, reach.value, totalItems.value)

  /** Moves the drawn paragraphs towards the reader, a few in each frame. */
  function approachReader(): void {
    cancelAnimationFrame(frame)
    if (!isPlacePainted) return
    const goal = findGoal()
    const { start, end } = bounds.value
    const isFarBehind = Math.max(Math.abs(goal.start - start), Math.abs(goal.end - end)) > FAR_BEHIND
    bounds.value = moveRangeTowards(bounds.value, goal, isFarBehind ? 2 * DRAWN_IN_FRAME : DRAWN_IN_FRAME)
    if (!isEqual(bounds.value, goal)) frame = requestAnimationFrame(approachReader)
  }

  async function loadAround(place: string, isWanted: () => boolean, count = windowSize.value): Promise<void> {
    await loader.whenIdle()
    if (!isWanted()) return
    await loader.load(ContentRequestFactory.topBottomContentRequest(publicationId, place, count, false))
  }

  /** Nothing that lies beyond the screen may hold up its text, and what lies nearer comes first. */
  async function growAround(isWanted: () => boolean): Promise<void> {
    isPlacePainted = false
    await whenPainted()
    isPlacePainted = true
    for (const count of [Math.round(windowSize.value / 2), windowSize.value]) {
      if (!isWanted()) return
      await loadAround(allItems.value[topIndex]?.id ?? '', isWanted, count)
      if (isWanted()) approachReader()
    }
  }

  /** With an offset the reader has dragged the scroll bar there, and the list stays as it is. */
  async function show(place: string, offset?: number, isAtEnd = false): Promise<void> {
    const isJump = offset !== undefined
    const request = (awaited = { isJump })
    const isWanted = () => awaited === request && isShown.value
    const firstCount = countParagraphsPerScreen(store)
    if (getters['PublicationStore/isContentReady']) await loadAround(place, isWanted, firstCount)
    else logger.warn(`Publication content not ready: ${place} publicationId:${publicationId}`)
    if (!isWanted()) return

    awaited = undefined
    isIndexLoading.value = false
    const paraId = ContentDomUtils.locatorToParaId(place)
    topIndex = Math.max(
      allItems.value.findIndex(({ id }) => id === paraId),
      0,
    )
    bounds.value = getRangeAround(topIndex, firstCount, totalItems.value)
    cancelAnimationFrame(frame)

    const isStabled = getters['PublicationStore/isScrollStabled']
    // From then on the reader goes from place to place, also while his notes are still on their way.
    const isOpened = hasHadText && (isStabled || getters['PublicationStore/isApplyAllParams'])
    const shown = (opening.value = {
      scrollParaId: place,
      startIndex: topIndex,
      openOffset: isJump ? 0 : getters['OpenParameterStore/getOpenOffset'],
      requiredLocator: isJump ? '' : getters['OpenParameterStore/getRequiredLocator'],
      skipsHeader: !isJump && (isOpened || getters['OpenParameterStore/isSearchNavigationOpen']),
      fixedScrollTop: offset,
      scrollsToEnd: isAtEnd,
    })
    void growAround(() => opening.value === shown && isShown.value)
    if (!isJump && isStabled) listNumber.value += 1
    store.commit('ReadingSettingsStore/recalculateCanShowMarginNotes')
  }

  function noteText(): void {
    hasHadText ||= allItems.value.some(({ paragraph }) => paragraph !== undefined)
  }

  function initScroll(place: string): Promise<void> {
    logger.info(`initScroll by paraId: ${place}`)
    return (arrival = show(place))
  }

  /** The reader sees the place to which he has scrolled. */
  function jump({ offset, height, wantedEnd }: ScrollParams): void {
    const ends = { first: 0, last: totalItems.value - 1 }
    const index = wantedEnd ? ends[wantedEnd] : Math.round((offset * totalItems.value) / height) || 0
    const paraId = getters['PublicationStore/getParaIdByIndex'](publicationId, index)
    if (paraId) arrival = show(paraId, offset, wantedEnd === 'last')
  }

  async function fillGaps(): Promise<void> {
    await loader.whenIdle()
    const paraId = allItems.value[topIndex]?.id
    const { start, end } = findGoal()
    const hasGap = allItems.value.slice(start, end).some(({ paragraph }) => paragraph === undefined)
    if (paraId && hasGap) await loadAround(paraId, () => isShown.value)
  }

  /** A load that failed is not tried again by itself. */
  const catchUp = (canLoad: boolean) => canLoad && void arrival.then(fillGaps)
  const listenerId = `text window ${useId()}`
  // The store tells only of changes, but a request may also fail after the network has come back.
  OnlineStatusMonitor.register({ id: listenerId, notifyFn: catchUp })
  // Phones end the requests of what lies in the background.
  watch(() => !getters['ContextStore/isAppInBackground'], catchUp)
  // Items come and go while a compilation is edited.
  watch([totalItems, reach], approachReader)

  const withdrawText = textPrinter.register(async () => {
    isPrinted = true
    cancelAnimationFrame(frame)
    bounds.value = findGoal()
    await nextTick()
    return () => {
      isPrinted = false
      approachReader()
    }
  })

  onScopeDispose(() => {
    isLeft = true
    withdrawText()
    awaited = undefined
    cancelAnimationFrame(frame)
    OnlineStatusMonitor.unregister(listenerId)
  })

  return {
    scrollItems,
    startPosition,
    endPosition,
    totalItems,
    scrollTarget: opening,
    listKey: listNumber,
    isPublicationOpen: isShown,
    openPosition(place) {
      noteText()
      return initScroll(place)
    },
    async loadPublication(loadIndex, getPlace) {
      // Before the load: two requests for a text that did not come may overlap, and both open it for the first time.
      noteText()
      isIndexLoading.value = true
      await loadIndex()
      await initScroll(getPlace())
    },
    followScroll(params) {
      if (params.isTooFar) {
        // The scroll may be older than the link that is being followed.
        if (!awaited || awaited.isJump) jump(params)
        return
      }
      // Who has come back stays.
      if (awaited?.isJump) awaited = undefined
      topIndex = params.startIndex
      if (params.renderDirection) approachReader()
      const request = createMissingTextRequest(allItems.value, params, publicationId, windowSize.value)
      if (request && !loader.isLoading()) void loader.load(request)
    },
    loadMissingText: fillGaps,
  }
}
