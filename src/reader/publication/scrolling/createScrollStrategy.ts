import { ElementScrollConstants } from '@/reader/publication/scrolling/ElementScrollConstants'
import { HtmlScrollConstants } from '@/reader/publication/scrolling/HtmlScrollConstants'
import type { ScrollStrategy, ScrollStrategyName } from '@/reader/publication/scrolling/ScrollStrategy'

/** Creates a scroll strategy. `isViewMode` only has an effect on "onElementScroll". */
export const createScrollStrategy = (strategy: ScrollStrategyName, isViewMode?: boolean): ScrollStrategy =>
  strategy === 'onElementScroll' ? new ElementScrollConstants(isViewMode) : new HtmlScrollConstants()
