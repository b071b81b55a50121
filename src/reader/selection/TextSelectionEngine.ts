import { clamp } from 'es-toolkit'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { createSelectionHighlight } from '@/reader/selection/createSelectionHighlight'
import {
  type SelectionContext,
  type SelectionDirection,
  SelectionDirections,
  type SelectionMode,
  SelectionModes,
  type SelectionResult,
} from '@/reader/selection/selectionTypes'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { PointLocatorUtils } from '@/reader/text/PointLocatorUtils'
import { readerViewport } from '@/reader/text/readerViewport'

export type MouseOrTouchEvent = MouseEvent | TouchEvent

/** The message of the error that `startSelection` throws where nothing can be selected. Callers ignore this error. */
export const UNSELECTABLE_ELEMENTS = 'unselectableElements'

const START_BORDER = 'start-border'
const END_BORDER = 'end-border'
/** The text scrolls when the pointer is this near to its upper or lower edge, in px. */
const EDGE_HEIGHT = 10
/**
 * When the user starts to drag a handle, the pointer counts as being at least this far inside the line of text, in px.
 * Otherwise a small movement would lead to the next line.
 */
const LINE_INSET = 3
const { SELECTIONS_CLASS, SCROLL_ITEM_WRAPPER_CLASS, CONTEXT_MENU } = ReaderLayoutConstants
/** Hebrew and Arabic characters. */
const RTL_CHARACTERS = /[\u0590-\u06FF\u0750-\u077F]/
const pressAndMoveEvents = ['mousedown', 'mousemove', 'dblclick', 'pointermove', 'pointerdown']

/** The press with which a selection can start. */
interface Press {
  event: MouseOrTouchEvent
  word: InTextRangeLocator | null
  /** Whether the press was neither on a paragraph nor on the selection menu. */
  isOutside: boolean
}

/** The first or last highlighted word, and the direction of its paragraph. */
interface SelectionEnd {
  rect: DOMRect
  dir: 'ltr' | 'rtl'
}

const isInside = (target: EventTarget | null, className: string): boolean =>
  target instanceof Element && target.closest(`.${className}`) !== null

const hasClass = (target: EventTarget | null, className: string): boolean =>
  target instanceof Element && target.classList.contains(className)

const createRange = (start: InTextLocator, end: InTextLocator): InTextRangeLocator =>
  new InTextRangeLocator(start, end)

/** Returns "rtl" if the paragraph contains at least one Hebrew or Arabic character. */
const getDirection = (paragraph: Element): 'ltr' | 'rtl' =>
  RTL_CHARACTERS.test(paragraph.textContent) ? 'rtl' : 'ltr'

/**
 * Converts points of the screen to a range of selected words, highlights the range and shows a handle at each end. It
 * does not listen to gestures: its callers decide when a selection starts, grows and ends. They call these methods in
 * this order:
 *
 * 1. `setStartPosition` when the user presses the text.
 * 2. `startSelection` when the press has become a selection, for example after a delay. If the user has pressed a
 *    handle instead, the engine has already called `initSelection`.
 * 3. `addHighlightByEvent` for the first word and for each movement of the pointer.
 * 4. `complete` when the user releases the text or the handle. The text stays selected.
 * 5. `resetSelection` when the text must no longer be selected.
 *
 * For a selection with the keyboard, `selectWords` replaces the first three steps.
 *
 * In names, "border" means a handle, and "decorated" means highlighted.
 */
export class TextSelectionEngine {
  readonly containerSelector: string
  /** The CSS class of the spans that highlight the selected text. */
  readonly notaClassName = SELECTIONS_CLASS
  /** True on iPads, where only pointer events distinguish a pen from a finger. */
  readonly shouldAddPointerEvents: boolean
  /** True while the user selects text or drags a handle. */
  isActive = false
  /** The word with which the selection started. */
  startLocator: InTextRangeLocator | null = null
  /** The selected range. After the end of the selection, it stays set until `resetSelection`. */
  decoratedLocator: InTextRangeLocator | null = null
  selectionMode: SelectionMode = SelectionModes.COMMON
  direction: SelectionDirection = SelectionDirections.INLINE
  /** Whether `startSelection` was last called for a press that was neither on a paragraph nor on the menu. */
  clickedOutsidePara = false
  /** The handles at the start and end of the selection. */
  startBorder?: HTMLElement
  endBorder?: HTMLElement
  /** Whether the pointer is at the upper or lower edge of the visible text, or beyond it. */
  currentPositionOutside = { topOutside: false, bottomOutside: false }
  /** True after the end of a selection, until the pointer changes it again. */
  fullSelected = false
  /** The last press on the text. */
  private press?: Press
  /**
   * While the user drags a handle: the vertical distance from the pointer to the line of text, in px. The user can hold
   * the knob, which is above or below that line.
   */
  private dragOffset = 0
  private readonly highlight = createSelectionHighlight(SELECTIONS_CLASS)

  constructor(containerSelector: string, { isIpad = false }: SelectionContext = {}) {
    this.containerSelector = containerSelector
    this.shouldAddPointerEvents = isIpad && 'PointerEvent' in window
  }

  private get container(): HTMLElement | null {
    return document.querySelector<HTMLElement>(this.containerSelector)
  }

  /** Finds the handles and adds their listeners. Can be called repeatedly: the browser adds a listener only once. */
  reinitBorders(): void {
    const findHandle = (className: string): HTMLElement | undefined => {
      const handle = this.container?.querySelector<HTMLElement>(`.${className}`) ?? undefined
      handle?.addEventListener('mousedown', this.initSelection)
      handle?.addEventListener('touchstart', this.initSelection, { passive: false })
      if (this.shouldAddPointerEvents) handle?.addEventListener('pointerdown', this.initSelection)
      return handle
    }
    this.startBorder = findHandle(START_BORDER)
    this.endBorder = findHandle(END_BORDER)
  }

  /**
   * Finds the pressed word immediately. When the selection starts later, the text can have moved, and the pressed
   * element can have been removed together with the old highlight.
   */
  setStartPosition(event: MouseOrTouchEvent): void {
    const isOutside = ![SCROLL_ITEM_WRAPPER_CLASS, CONTEXT_MENU].some((name) => isInside(event.target, name))
    this.press = { event, word: this.findWord(event), isOutside }
  }

  /** Handles a press on a handle. From then on, this end of the selection follows the pointer. */
  readonly initSelection = (event: MouseOrTouchEvent): void => {
    // The "mousedown" event, which follows, starts the drag. The browser would not send it if this event was cancelled.
    if ('pointerType' in event && event.pointerType === 'mouse') return
    event.preventDefault()
    event.stopPropagation()
    this.isActive = true
    this.selectionMode = SelectionModes.BORDER
    const isStart = this.isStartBorder(event.target)
    this.direction = isStart ? SelectionDirections.TOP : SelectionDirections.BOTTOM
    const { top, bottom } = (event.target as Element).getBoundingClientRect()
    const { clientY } = ContentDomUtils.getCoordinatesFromEvent(event)
    this.dragOffset = clamp(clientY, top + LINE_INSET, bottom - LINE_INSET) - clientY
    this.ignoreHandles(true)
  }

  /** Returns the pointer's vertical position in the window, or null if the event is neither a press nor a movement. */
  getCurrentPosition(event: MouseOrTouchEvent): number | null {
    if (event.type === 'touchmove' || event.type === 'touchstart') {
      return (event as TouchEvent).touches[0]?.clientY ?? null
    }
    return pressAndMoveEvents.includes(event.type) ? (event as MouseEvent).clientY : null
  }

  isStartBorder(target: EventTarget | null): boolean {
    return hasClass(target, START_BORDER)
  }

  isEndBorder(target: EventTarget | null): boolean {
    return hasClass(target, END_BORDER)
  }

  /**
   * Removes the highlight of the old selection and starts a new one. Throws `UNSELECTABLE_ELEMENTS` if there is no text
   * at the pointer.
   */
  startSelection(event: MouseOrTouchEvent): void {
    // A "dblclick" event was not passed to `setStartPosition`.
    if (this.press?.event !== event) this.setStartPosition(event)
    this.undecorate()
    this.startLocator = this.press?.word ?? null
    this.clickedOutsidePara = this.press?.isOutside ?? true
    if (!this.startLocator || this.clickedOutsidePara) throw new Error(UNSELECTABLE_ELEMENTS)
    this.decoratedLocator = null
    this.isActive = true
    this.selectionMode = SelectionModes.COMMON
    this.ignoreHandles(true)
  }

  /** Extends the selection to the word at the pointer. */
  addHighlightByEvent(event: MouseOrTouchEvent): void {
    if (!this.isActive) return
    if (event.cancelable) event.preventDefault()
    event.stopPropagation()
    this.fullSelected = false
    const position = this.getCurrentPosition(event)
    if (position !== null) this.setIsCurrentPositionOutside(position)
    // The text can have moved since the press, so its word is not searched again.
    const word = event === this.press?.event ? this.press.word : this.findWord(event)
    if (!word) return
    const isHandleDragged = this.selectionMode === SelectionModes.BORDER
    const newRange = isHandleDragged ? this.getRangeWithMovedEnd(word) : this.extendFromStart(word)
    const range = this.normalizeEnd(newRange)
    if (range) this.selectRange(range)
  }

  /** Selects the text from one word to another, for example for a selection with the keyboard. */
  selectWords(firstWord: InTextRangeLocator, word: InTextRangeLocator): void {
    this.startLocator = firstWord
    this.selectionMode = SelectionModes.COMMON
    const range = this.extendFromStart(word)
    if (range) this.selectRange(range)
  }

  /** Ends the selection. The text stays selected until `resetSelection`. */
  complete(): SelectionResult {
    this.isActive = false
    this.dragOffset = 0
    this.fullSelected = true
    this.ignoreHandles(false)
    this.resetCurrentPositionOutside()
    return { locator: this.decoratedLocator, selectionMode: this.selectionMode }
  }

  resetSelection(): void {
    this.fullSelected = false
    this.decoratedLocator = null
    this.startLocator = null
    this.direction = SelectionDirections.INLINE
    this.resetCurrentPositionOutside()
    this.undecorate()
  }

  /** Removes the highlight and hides the handles, but keeps the selected range. */
  undecorate(): void {
    this.hideHandles()
    this.highlight.clear(this.container)
  }

  /** Highlights the selected range again. Needed when paragraphs were rendered again or have moved. */
  updateHighlight(): void {
    const { container, decoratedLocator } = this
    if (!container || !decoratedLocator) return
    if (this.highlight.update(decoratedLocator, container)) this.repaintSelectionBorder()
    else this.hideHandles()
  }

  /** Shows the handles at the ends of the selection. */
  repaintSelectionBorder(): void {
    const { decoratedLocator: range, startBorder, endBorder } = this
    const origin = startBorder?.parentElement?.getBoundingClientRect()
    if (!range || range.isCollapsed() || !origin) return
    const start = this.findSelectionEnd(range.startLocator, 0)
    const end = this.findSelectionEnd(range.endLocator, -1)
    // If the text at one end is not rendered, both handles stay where they are.
    if (!start || !end) return
    const placeHandle = (
      handle: HTMLElement | undefined,
      { rect, dir }: SelectionEnd,
      left: number,
    ): void => {
      if (!handle) return
      handle.dir = dir
      Object.assign(handle.style, {
        top: `${rect.top - origin.top}px`,
        left: `${left - origin.left}px`,
        height: `${rect.height}px`,
        display: '',
      })
    }
    placeHandle(startBorder, start, start.dir === 'ltr' ? start.rect.left : start.rect.right)
    placeHandle(endBorder, end, end.dir === 'ltr' ? end.rect.right : end.rect.left)
  }

  /** Returns whether a vertical position in the window is at the upper edge of the visible text, or above it. */
  isTopOutside(position: number): boolean {
    return position < readerViewport.getTop() + EDGE_HEIGHT
  }

  /** Returns whether a vertical position in the window is at the lower edge of the visible text, or below it. */
  isBottomOutside(position: number): boolean {
    return position > readerViewport.getBottom() - EDGE_HEIGHT
  }

  isStartBorderOutside(): boolean {
    return this.isHandleOutside(this.startBorder)
  }

  isEndBorderOutside(): boolean {
    return this.isHandleOutside(this.endBorder)
  }

  setIsCurrentPositionOutside(position: number): void {
    this.currentPositionOutside = {
      topOutside: this.isTopOutside(position),
      bottomOutside: this.isBottomOutside(position),
    }
  }

  resetCurrentPositionOutside(): void {
    this.currentPositionOutside = { topOutside: false, bottomOutside: false }
  }

  /**
   * Returns the first (0) or last (-1) highlighted word of a paragraph. Measuring this word is faster than finding its
   * first or last character.
   */
  private findSelectionEnd(locator: InTextLocator, index: 0 | -1): SelectionEnd | undefined {
    const paragraph = ContentDomUtils.getElementByLocator(locator)
    const words = paragraph?.getElementsByClassName(this.notaClassName) ?? []
    const word = words[index === 0 ? 0 : words.length - 1]
    if (!paragraph || !word) return undefined
    return { rect: word.getBoundingClientRect(), dir: getDirection(paragraph) }
  }

  private isHandleOutside(handle?: HTMLElement): boolean {
    // A hidden handle has no height.
    const { height, top, bottom } = handle?.getBoundingClientRect() ?? new DOMRect()
    return height > 0 && (this.isTopOutside(top) || this.isBottomOutside(bottom))
  }

  private hideHandles(): void {
    for (const handle of [this.startBorder, this.endBorder]) if (handle) handle.style.display = 'none'
  }

  /** While the user selects text, the browser must find the text below the handles, not the handles. */
  private ignoreHandles(shouldIgnore: boolean): void {
    for (const handle of [this.startBorder, this.endBorder]) {
      if (handle) handle.style.pointerEvents = shouldIgnore ? 'none' : ''
    }
  }

  /** Returns the word at the pointer, or the nearest position in the text. */
  private findWord(event: MouseOrTouchEvent): InTextRangeLocator | null {
    const { container } = this
    const paragraphs = container ? ContentDomUtils.getParagraphElements(container) : []
    if (!container || !paragraphs.length) return null
    const { clientX, clientY } = ContentDomUtils.getCoordinatesFromEvent(event)
    const isOnText = container.contains(document.elementFromPoint(clientX, clientY))
    // If the pointer is on a toolbar or outside the window, the nearest visible text counts.
    const y = isOnText ? clientY : clamp(clientY, readerViewport.getTop(), readerViewport.getBottom())
    const position = PointLocatorUtils.findLogicalPositionByPoint(
      clientX,
      y + this.dragOffset,
      paragraphs,
      container,
    )
    if (!position.element || !position.element.textContent.trim()) return null
    return PointLocatorUtils.convertPositionToRangeLocator(position, paragraphs)
  }

  /**
   * Returns the range from the word with which the selection started to another word, which can be before it. Also sets
   * `direction`.
   */
  private extendFromStart(word: InTextRangeLocator): InTextRangeLocator | null {
    const { startLocator: startWord } = this
    this.direction = SelectionDirections.INLINE
    if (!startWord || startWord.equals(word)) return startWord
    const isBefore = word.precedes(startWord)
    this.direction = isBefore ? SelectionDirections.TOP : SelectionDirections.BOTTOM
    const [first, last] = isBefore ? [word, startWord] : [startWord, word]
    return createRange(first.startLocator, last.endLocator)
  }

  /** Returns the selected range with its dragged end moved to a word. This end cannot move past the other one. */
  private getRangeWithMovedEnd({ startLocator, endLocator }: InTextRangeLocator): InTextRangeLocator | null {
    const { decoratedLocator: range, direction } = this
    if (!range) return null
    if (direction === SelectionDirections.TOP) {
      return range.endLocator.follows(startLocator) ? createRange(startLocator, range.endLocator) : range
    }
    return range.startLocator.precedes(endLocator) ? createRange(range.startLocator, endLocator) : range
  }

  /**
   * If the range ends before the first letter of a paragraph, moves its end to the paragraph before. If there is none,
   * returns the range that is already selected.
   */
  private normalizeEnd(range: InTextRangeLocator | null): InTextRangeLocator | null {
    if (!range || range.isCollapsed() || range.endLocator.logicalCharOffset > 0) return range
    const end = PointLocatorUtils.getPreviousLocator(range.endLocator, document)
    return end instanceof InTextLocator ? createRange(range.startLocator, end) : this.decoratedLocator
  }

  private selectRange(range: InTextRangeLocator): void {
    if (this.decoratedLocator?.equals(range)) return
    this.decoratedLocator = range
    this.updateHighlight()
  }
}
