import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import type { AppStore } from '@/core/readerStore'
import { Utils } from '@/core/utilities/Utils'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'
import { getProgressToolbarHeight } from '@/reader/view/following/getProgressToolbarHeight'

const { TOOLBAR_HEIGHT } = ReaderLayoutConstants

/** Where a word stood on the screen when this was made. */
export class ScrubberLocatorStruct {
  readonly locator: InTextRangeLocator
  readonly element: Element | null
  readonly rect: DOMRect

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
  isInsideTopBorder(): boolean {
    return this.getTop() - TOOLBAR_HEIGHT - Utils.getSafeAreaInsetTop() >= 0
  }
  isInsideBottomBorder(): boolean {
    const border = innerHeight - getProgressToolbarHeight() - Utils.getSafeAreaInsetBottom()
    return border - this.getTop() - this.getHeight() > 0
  }
  isInsideViewPort(): boolean {
    return this.isInsideTopBorder() && this.isInsideBottomBorder()
  }
  isPartiallyInsideViewPortTop(): boolean {
    return this.getTop() + this.getHeight() > TOOLBAR_HEIGHT && this.getTop() < TOOLBAR_HEIGHT
  }
  isInsideReadingArea(): boolean {
    return this.store.getters['ProgressStore/isInsideReadingArea'](this.locator.startLocator)
  }
}
