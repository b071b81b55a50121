import type { AppStore } from '@/core/readerStore'
import { isKeyForPage } from '@/core/utilities/isKeyForPage'
import { scrollBy } from '@/reader/publication/scrolling/scrollCommands'
import {
  endSelection,
  type GestureContext,
  stopScrollAndNarration,
} from '@/reader/selection/gestures/GestureContext'
import { SelectionDirections } from '@/reader/selection/selectionTypes'
import type { TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { findWordOnAdjacentLine } from '@/reader/text/findWordOnAdjacentLine'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'
import { readerViewport } from '@/reader/text/readerViewport'
import { iterateWords, type WordStep } from '@/reader/text/iterateWords'

const lineSteps: Partial<Record<string, WordStep>> = { ArrowDown: 1, ArrowUp: -1 }
const arrowKeys = ['ArrowDown', 'ArrowUp', 'ArrowRight', 'ArrowLeft']
const MARK_SELECTOR = ContentDomUtils.getMarkSelector()

/** The first and the last word of the selection. */
interface SelectionEnds {
  /** The word that stays selected when the user extends the selection. */
  fixed: InTextRangeLocator
  /** The word from which the arrow keys move on. */
  moving: InTextRangeLocator
}

const hasNoModifierButShift = ({ altKey, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  !altKey && !ctrlKey && !metaKey

function isVisible(word: InTextRangeLocator): boolean {
  const rect = findFirstLineRect(word, document)
  return rect !== undefined && rect.top > readerViewport.getTop() && rect.bottom < readerViewport.getBottom()
}

function getParagraphs({ containerSelector }: TextSelectionEngine): Element[] {
  const container = document.querySelector(containerSelector)
  return container ? ContentDomUtils.getParagraphElements(container) : []
}

/** Returns undefined if nothing is selected, or if the selected text is no longer rendered. */
function findSelectionEnds(
  { decoratedLocator: range, direction }: TextSelectionEngine,
  paragraphs: Element[],
): SelectionEnds | undefined {
  if (!range) return undefined
  const first = iterateWords(range.startLocator, 1, paragraphs).next().value
  const last = iterateWords(range.endLocator, -1, paragraphs).next().value
  if (!first || !last) return undefined
  return direction === SelectionDirections.TOP
    ? { fixed: last, moving: first }
    : { fixed: first, moving: last }
}

/** Returns the word to which an arrow key leads, or the same word at the start or end of the rendered text. */
function getArrowKeyTarget(word: InTextRangeLocator, key: string, paragraphs: Element[]): InTextRangeLocator {
  const lineStep = lineSteps[key]
  if (lineStep) return findWordOnAdjacentLine(word, lineStep, paragraphs) ?? word
  const paragraph = ContentDomUtils.getParaByRangeLocator(word)
  const isRtl = paragraph !== null && getComputedStyle(paragraph).direction === 'rtl'
  const forwardKey = isRtl ? 'ArrowLeft' : 'ArrowRight'
  const words =
    key === forwardKey
      ? iterateWords(word.endLocator, 1, paragraphs)
      : iterateWords(word.startLocator, -1, paragraphs)
  return words.next().value ?? word
}

/** Scrolls if the word, or the line above or below it, is not visible. */
function scrollToWord(store: AppStore, word: InTextRangeLocator): void {
  const rect = findFirstLineRect(word, document)
  if (!rect) return
  const distanceAbove = rect.top - rect.height - readerViewport.getTop()
  const distanceBelow = rect.bottom + rect.height - readerViewport.getBottom()
  if (distanceAbove < 0) scrollBy(store, distanceAbove)
  else if (distanceBelow > 0) scrollBy(store, distanceBelow)
}

/**
 * Returns key event handlers for selecting text. Shift with an arrow key selects a visible word, and then extends the
 * selection. After that, an arrow key alone selects another word, and Enter clicks the note or bookmark at that word.
 */
export function createKeyHandlers(context: GestureContext) {
  const { store, engine } = context
  const { getters } = store
  /** The range that was selected last with the keys. */
  let lastRange: InTextRangeLocator | null = null
  /** The spoken word at the time when `lastRange` was selected. */
  let lastSpokenWord: string | null = null
  /** True while the user holds an arrow key, so that the browser repeats its event. */
  let isRepeating = false

  /** Returns the visible range that was selected or spoken last. */
  function findLastVisibleRange(): InTextRangeLocator | undefined {
    const spokenWord = getters['PlaybackStore/getCurrentLocator']
    const hasNarrationMoved = spokenWord !== lastSpokenWord
    if (!hasNarrationMoved && lastRange && isVisible(lastRange)) return lastRange
    const range = deserialize(spokenWord ?? '')
    return range instanceof InTextRangeLocator && isVisible(range) ? range : undefined
  }

  /** Returns the word with which a new selection starts. */
  function findFirstWord(paragraphs: Element[]): InTextRangeLocator | undefined {
    const start = findLastVisibleRange()?.startLocator ?? getters['PublicationStore/getThirdScreenLocator']()
    return iterateWords(start, 1, paragraphs).next().value
  }

  async function selectByKey({ key, shiftKey, repeat }: KeyboardEvent): Promise<void> {
    const paragraphs = getParagraphs(engine)
    const ends = findSelectionEnds(engine, paragraphs)
    const word = ends ? getArrowKeyTarget(ends.moving, key, paragraphs) : findFirstWord(paragraphs)
    if (!word) return
    stopScrollAndNarration(context)
    // If no element has the focus, the Tab key leads to the selection menu. See `useMenuKeys`.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (!ends) context.report({ type: 'startSelection' })
    const extendsSelection = ends !== undefined && shiftKey
    engine.selectWords(extendsSelection ? ends.fixed : word, word)
    lastRange = engine.decoratedLocator
    lastSpokenWord = getters['PlaybackStore/getCurrentLocator']
    scrollToWord(store, word)
    isRepeating = repeat
    // While the user holds the key, the selection goes on. The "keyup" event ends it.
    if (isRepeating) context.report({ type: 'processSelection', data: engine })
    else await endSelection(context)
  }

  /** Clicks the note or bookmark that contains the first selected word. */
  function clickMark(event: KeyboardEvent): void {
    // An element with the focus handles the Enter key itself.
    if (event.target !== document.body) return
    const [word] = document.getElementsByClassName(engine.notaClassName)
    const mark = word?.closest<HTMLElement>(MARK_SELECTOR)
    if (!mark) return
    event.preventDefault()
    void store.dispatch('ReadingSettingsStore/clearSelection')
    mark.click()
  }

  return {
    async keydown(event: KeyboardEvent): Promise<void> {
      if (event.defaultPrevented || !hasNoModifierButShift(event) || !isKeyForPage(event)) return
      if (event.key === 'Enter') clickMark(event)
      if (!arrowKeys.includes(event.key)) return
      const isSelectedByKey = lastRange !== null && engine.decoratedLocator === lastRange
      if (!event.shiftKey && !isSelectedByKey) return
      event.preventDefault()
      await selectByKey(event)
    },
    async keyup(): Promise<void> {
      if (!isRepeating) return
      isRepeating = false
      await endSelection(context)
    },
  }
}
