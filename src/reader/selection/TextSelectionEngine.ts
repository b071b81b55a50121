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

/** Thrown where a selection cannot start; nobody needs to hear of it. */
export const UNSELECTABLE_ELEMENTS = 'unselectableElements'

const START_BORDER = 'start-border'
const END_BORDER = 'end-border'
const EDGE = 10
/** In px: a hand wavers. */
const INSIDE = 3
const { SELECTIONS_CLASS, SCROLL_ITEM_WRAPPER_CLASS, CONTEXT_MENU } = ReaderLayoutConstants
const RTL_CHARACTERS = /[\u0590-\u06FF\u0750-\u077F]/
const mouseEvents = ['mousedown', 'mousemove', 'dblclick', 'pointermove', 'pointerdown']

interface Press {
  event: MouseOrTouchEvent
  word: InTextRangeLocator | null
  isOutside: boolean
}

interface SelectionEnd {
  box: DOMRect
  dir: 'ltr' | 'rtl'
}

const isInside = (target: EventTarget | null, className: string): boolean =>
  target instanceof Element && target.closest(`.${className}`) !== null

const isOfClass = (target: EventTarget | null, className: string): boolean =>
  target instanceof Element && target.classList.contains(className)

const rangeOf = (start: InTextLocator, end: InTextLocator): InTextRangeLocator =>
  new InTextRangeLocator(start, end)

/** One Arabic or Hebrew character decides. A selected paragraph has text. */
const getDirection = (paragraph: Element): 'ltr' | 'rtl' =>
  RTL_CHARACTERS.test(paragraph.textContent) ? 'rtl' : 'ltr'

/**
 * Turns places on the screen into a selected range of words, paints it and puts a handle at each end. It knows no
 * gestures: whoever listens to the pointer says when a selection starts, grows and ends.
 */
export class TextSelectionEngine {
  readonly containerSelector: string
  readonly notaClassName = SELECTIONS_CLASS
  readonly shouldAddPointerEvents: boolean
  isActive = false
  /** The word under the press that started the selection. */
  startLocator: InTextRangeLocator | null = null
  /** Stays after the end of the selection, until the reset. */
  decoratedLocator: InTextRangeLocator | null = null
  selectionMode: SelectionMode = SelectionModes.COMMON
  direction: SelectionDirection = SelectionDirections.INLINE
  clickedOutsidePara = false
  startBorder?: HTMLElement
  endBorder?: HTMLElement
  currentPositionOutside = { topOutside: false, bottomOutside: false }
  fullSelected = false
  private press?: Press
  /** From the hand that holds a knob to the line beside which it hangs. */
  private grip = 0
  private readonly paint = createSelectionHighlight(SELECTIONS_CLASS)

  constructor(containerSelector: string, { isIpad = false }: SelectionContext = {}) {
    this.containerSelector = containerSelector
    this.shouldAddPointerEvents = isIpad && 'PointerEvent' in window
  }

  private get container(): HTMLElement | null {
    return document.querySelector<HTMLElement>(this.containerSelector)
  }

  /** The handles stand in the text already, so they need listeners only; a listener is never added twice. */
  reinitBorders(): void {
    const find = (className: string): HTMLElement | undefined => {
      const border = this.container?.querySelector<HTMLElement>(`.${className}`) ?? undefined
      border?.addEventListener('mousedown', this.initSelection)
      border?.addEventListener('touchstart', this.initSelection, { passive: false })
      if (this.shouldAddPointerEvents) border?.addEventListener('pointerdown', this.initSelection)
      return border
    }
    this.startBorder = find(START_BORDER)
    this.endBorder = find(END_BORDER)
  }

  /** Until a press becomes a selection, the old paint takes its element away and the text may move. */
  setStartPosition(event: MouseOrTouchEvent): void {
    const isOutside = ![SCROLL_ITEM_WRAPPER_CLASS, CONTEXT_MENU].some((name) => isInside(event.target, name))
    this.press = { event, word: this.findLocator(event), isOutside }
  }

  /** A press on a handle: from now on its end of the selection follows the pointer. */
  readonly initSelection = (event: MouseOrTouchEvent): void => {
    // Once this is cancelled, no mouse event follows.
    if ('pointerType' in event && event.pointerType === 'mouse') return
    event.preventDefault()
    event.stopPropagation()
    this.isActive = true
    this.selectionMode = SelectionModes.BORDER
    const isStart = this.isStartBorder(event.target)
    this.direction = isStart ? SelectionDirections.TOP : SelectionDirections.BOTTOM
    const { top, bottom } = (event.target as Element).getBoundingClientRect()
    const { clientY } = ContentDomUtils.getCoordinatesFromEvent(event)
    this.grip = clamp(clientY, top + INSIDE, bottom - INSIDE) - clientY
    this.letPointerThrough(true)
  }

  getCurrentPosition(event: MouseOrTouchEvent): number | null {
    if (event.type === 'touchmove' || event.type === 'touchstart') {
      return (event as TouchEvent).touches[0]?.clientY ?? null
    }
    return mouseEvents.includes(event.type) ? (event as MouseEvent).clientY : null
  }

  isStartBorder(target: EventTarget | null): boolean {
    return isOfClass(target, START_BORDER)
  }

  isEndBorder(target: EventTarget | null): boolean {
    return isOfClass(target, END_BORDER)
  }

  startSelection(event: MouseOrTouchEvent): void {
    if (this.press?.event !== event) this.setStartPosition(event)
    this.undecorate()
    this.startLocator = this.press?.word ?? null
    this.clickedOutsidePara = this.press?.isOutside ?? true
    if (!this.startLocator || this.clickedOutsidePara) throw new Error(UNSELECTABLE_ELEMENTS)
    this.decoratedLocator = null
    this.isActive = true
    this.selectionMode = SelectionModes.COMMON
    this.letPointerThrough(true)
  }

  addHighlightByEvent(event: MouseOrTouchEvent): void {
    if (!this.isActive) return
    if (event.cancelable) event.preventDefault()
    event.stopPropagation()
    this.fullSelected = false
    const position = this.getCurrentPosition(event)
    if (position !== null) this.setIsCurrentPositionOutside(position)
    const word = event === this.press?.event ? this.press.word : this.findLocator(event)
    const range = word && this.normalizeEnd(this.extendTo(word))
    if (range) this.show(range)
  }

  /** Without a pointer: from one word to another one. */
  selectWords(anchor: InTextRangeLocator, word: InTextRangeLocator): void {
    this.startLocator = anchor
    this.selectionMode = SelectionModes.COMMON
    const range = this.drawTo(word)
    if (range) this.show(range)
  }

  complete(): SelectionResult {
    this.isActive = false
    this.grip = 0
    this.fullSelected = true
    this.letPointerThrough(false)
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

  undecorate(): void {
    this.hideBorders()
    this.paint.clear(this.container)
  }

  /** Text that was drawn anew has lost its paint, and text above it may have moved it. */
  updateHighlight(): void {
    const { container, decoratedLocator } = this
    if (!container || !decoratedLocator) return
    if (this.paint.show(decoratedLocator, container)) this.repaintSelectionBorder()
    else this.hideBorders()
  }

  repaintSelectionBorder(): void {
    const { decoratedLocator: range, startBorder, endBorder } = this
    const origin = startBorder?.parentElement?.getBoundingClientRect()
    if (!range || range.isCollapsed() || !origin) return
    const first = this.findEnd(range.startLocator, 0)
    const last = this.findEnd(range.endLocator, -1)
    // An end whose text is not drawn leaves both handles where they are.
    if (!first || !last) return
    const place = (border: HTMLElement | undefined, { box, dir }: SelectionEnd, left: number): void => {
      if (!border) return
      border.dir = dir
      Object.assign(border.style, {
        top: `${box.top - origin.top}px`,
        left: `${left - origin.left}px`,
        height: `${box.height}px`,
        display: '',
      })
    }
    place(startBorder, first, first.dir === 'ltr' ? first.box.left : first.box.right)
    place(endBorder, last, last.dir === 'ltr' ? last.box.right : last.box.left)
  }

  isTopOutside(position: number): boolean {
    return position < readerViewport.getTop() + EDGE
  }

  isBottomOutside(position: number): boolean {
    return position > readerViewport.getBottom() - EDGE
  }

  isStartBorderOutside(): boolean {
    return this.isBorderOutside(this.startBorder)
  }

  isEndBorderOutside(): boolean {
    return this.isBorderOutside(this.endBorder)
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

  /** The first or the last painted word, which is cheaper to find than the character at the end. */
  private findEnd(locator: InTextLocator, index: 0 | -1): SelectionEnd | undefined {
    const paragraph = ContentDomUtils.getElementByLocator(locator)
    const painted = paragraph?.getElementsByClassName(this.notaClassName) ?? []
    const word = painted[index === 0 ? 0 : painted.length - 1]
    if (!paragraph || !word) return undefined
    return { box: word.getBoundingClientRect(), dir: getDirection(paragraph) }
  }

  private isBorderOutside(border?: HTMLElement): boolean {
    const { height, top, bottom } = border?.getBoundingClientRect() ?? new DOMRect()
    return height > 0 && (this.isTopOutside(top) || this.isBottomOutside(bottom))
  }

  private hideBorders(): void {
    for (const border of [this.startBorder, this.endBorder]) if (border) border.style.display = 'none'
  }

  /** The text below a moving handle is what the pointer is on. */
  private letPointerThrough(isMoving: boolean): void {
    for (const border of [this.startBorder, this.endBorder]) {
      if (border) border.style.pointerEvents = isMoving ? 'none' : ''
    }
  }

  private findLocator(event: MouseOrTouchEvent): InTextRangeLocator | null {
    const { container } = this
    const paragraphs = container ? ContentDomUtils.getParagraphElements(container) : []
    if (!container || !paragraphs.length) return null
    const { clientX, clientY } = ContentDomUtils.getCoordinatesFromEvent(event)
    const isOnText = container.contains(document.elementFromPoint(clientX, clientY))
    // Over a toolbar or outside the window the nearest text in sight counts.
    const y = isOnText ? clientY : clamp(clientY, readerViewport.getTop(), readerViewport.getBottom())
    const position = PointLocatorUtils.findLogicalPositionByPoint(
      clientX,
      y + this.grip,
      paragraphs,
      container,
    )
    if (!position.element || !position.element.textContent.trim()) return null
    return PointLocatorUtils.convertPositionToRangeLocator(position, paragraphs)
  }

  private extendTo(word: InTextRangeLocator): InTextRangeLocator | null {
    return this.selectionMode === SelectionModes.BORDER ? this.moveEnd(word) : this.drawTo(word)
  }

  /** From the first word to the one under the pointer. */
  private drawTo(word: InTextRangeLocator): InTextRangeLocator | null {
    const { startLocator: anchor } = this
    this.direction = SelectionDirections.INLINE
    if (!anchor || anchor.equals(word)) return anchor
    const isBefore = word.precedes(anchor)
    this.direction = isBefore ? SelectionDirections.TOP : SelectionDirections.BOTTOM
    const [first, last] = isBefore ? [word, anchor] : [anchor, word]
    return rangeOf(first.startLocator, last.endLocator)
  }

  /** The end whose handle is held follows the pointer, but never past the other one. */
  private moveEnd({ startLocator, endLocator }: InTextRangeLocator): InTextRangeLocator | null {
    const { decoratedLocator: range, direction } = this
    if (!range) return null
    if (direction === SelectionDirections.TOP) {
      return range.endLocator.follows(startLocator) ? rangeOf(startLocator, range.endLocator) : range
    }
    return range.startLocator.precedes(endLocator) ? rangeOf(range.startLocator, endLocator) : range
  }

  /** A selection never ends right before the first letter of a paragraph. */
  private normalizeEnd(range: InTextRangeLocator | null): InTextRangeLocator | null {
    if (!range || range.isCollapsed() || range.endLocator.logicalCharOffset > 0) return range
    const end = PointLocatorUtils.getPreviousLocator(range.endLocator, document)
    return end instanceof InTextLocator ? rangeOf(range.startLocator, end) : this.decoratedLocator
  }

  private show(range: InTextRangeLocator): void {
    if (this.decoratedLocator?.equals(range)) return
    this.decoratedLocator = range
    this.updateHighlight()
  }
}
