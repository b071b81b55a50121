import type { AppStore } from '@/core/readerStore'
import type { VisibleArea } from '@/reader/publication/scrolling/ScrollStrategy'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

/**
 * A word, and its position in the window at the time when this object was created. The word is usually the spoken one,
 * which is under the scrubber.
 */
export class ScrubberLocatorStruct {
  readonly locator: InTextRangeLocator
  /** The element of the word, or else of its paragraph. Null if the paragraph is not rendered. */
  readonly element: Element | null
  readonly rect: DOMRect
  private visibleArea?: VisibleArea

  constructor(
    private readonly store: AppStore,
    readonly serializedLocator: string,
  ) {
    const locator = deserialize(serializedLocator)
    if (!(locator instanceof InTextRangeLocator)) throw new Error(`${serializedLocator} is not a word`)
    this.locator = locator
    this.element =
      WordElementUtils.getWordDomWrapper(locator) ??
      ContentDomUtils.getParagraphById(locator.startLocator.paragraphId)
    this.rect = this.element?.getBoundingClientRect() ?? new DOMRect()
  }

  getParaId(): string {
    return this.locator.startLocator.prefixedParagraphId
  }
  getLocator(): InTextRangeLocator {
    return this.locator
  }
  getTop(): number {
    return Math.ceil(this.rect.top)
  }
  getHeight(): number {
    return Math.round(this.rect.height)
  }
  /**
   * Returns how far the text must scroll so that this word moves to the height of the other one, in px. If the other
   * word is above the window, this word moves to the same distance below the top of the window, where it is visible. If
   * this word itself is above the window, the result is wrong.
   */
  getTopDist(other: ScrubberLocatorStruct): number {
    return Math.abs(this.getTop()) - Math.abs(other.getTop())
  }
  /** Like `getTopDist`, but not rounded. */
  getTopDistNoRound(other: ScrubberLocatorStruct): number {
    return Math.abs(this.rect.top) - Math.abs(other.rect.top)
  }
  /** Returns the part of the window in which text is visible. Measures it only once, at the first call. */
  getVisibleArea(): VisibleArea {
    return (this.visibleArea ??= this.store.getters['PublicationStore/getVisibleArea']())
  }
  /** Returns false if the word starts above the visible area. */
  isInsideTopBorder(): boolean {
    return this.getTop() >= this.getVisibleArea().top
  }
  /** Returns false if the word ends below the visible area. */
  isInsideBottomBorder(): boolean {
    return this.getTop() + this.getHeight() < this.getVisibleArea().bottom
  }
  /** Returns whether the whole word is in the visible area. */
  isInsideViewPort(): boolean {
    return this.isInsideTopBorder() && this.isInsideBottomBorder()
  }
  /** Returns whether only the lower part of the word is in the visible area. */
  isPartiallyInsideViewPortTop(): boolean {
    const { top } = this.getVisibleArea()
    return this.getTop() + this.getHeight() > top && this.getTop() < top
  }
  isInsideReadingArea(): boolean {
    // In preview mode, the page around the text can scroll too. The reading area in the store is not updated then, so
    // the measured position is used.
    if (this.store.getters['OpenParameterStore/isPreviewMode']) return this.isInsideViewPort()
    return this.store.getters['ProgressStore/isInsideReadingArea'](this.locator.startLocator)
  }
}
