import type { AppStore } from '@/core/readerStore'
import type { VisibleArea } from '@/reader/publication/scrolling/ScrollStrategy'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

/** Where a word stood on the screen when this was made. */
export class ScrubberLocatorStruct {
  readonly locator: InTextRangeLocator
  readonly element: Element | null
  readonly rect: DOMRect
  private area?: VisibleArea

  constructor(
    private readonly store: AppStore,
    readonly serializedLocator: string,
  ) {
    const locator = deserialize(serializedLocator)
    if (!(locator instanceof InTextRangeLocator)) throw new Error(`${serializedLocator} is no word`)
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
  getTopDist(other: ScrubberLocatorStruct): number {
    return Math.abs(this.getTop()) - Math.abs(other.getTop())
  }
  getTopDistNoRound(other: ScrubberLocatorStruct): number {
    return Math.abs(this.rect.top) - Math.abs(other.rect.top)
  }
  /** Measured once, like the word itself. */
  getVisibleArea(): VisibleArea {
    return (this.area ??= this.store.getters['PublicationStore/getVisibleArea']())
  }
  isInsideTopBorder(): boolean {
    return this.getTop() >= this.getVisibleArea().top
  }
  isInsideBottomBorder(): boolean {
    return this.getTop() + this.getHeight() < this.getVisibleArea().bottom
  }
  isInsideViewPort(): boolean {
    return this.isInsideTopBorder() && this.isInsideBottomBorder()
  }
  isPartiallyInsideViewPortTop(): boolean {
    const { top } = this.getVisibleArea()
    return this.getTop() + this.getHeight() > top && this.getTop() < top
  }
  isInsideReadingArea(): boolean {
    // A page around the text scrolls without it, and then nobody measures the reading area anew.
    if (this.store.getters['OpenParameterStore/isPreviewMode']) return this.isInsideViewPort()
    return this.store.getters['ProgressStore/isInsideReadingArea'](this.locator.startLocator)
  }
}
