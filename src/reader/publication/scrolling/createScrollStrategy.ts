import { ElementScrollConstants } from '@/reader/publication/scrolling/ElementScrollConstants'
import { HtmlScrollConstants } from '@/reader/publication/scrolling/HtmlScrollConstants'
import type { ScrollStrategy, ScrollStrategyName } from '@/reader/publication/scrolling/ScrollStrategy'

/** With page scrolling a new strategy never starts in view mode. */
export const createScrollStrategy = (strategy: ScrollStrategyName, isViewMode?: boolean): ScrollStrategy =>
  strategy === 'onElementScroll' ? new ElementScrollConstants(isViewMode) : new HtmlScrollConstants()
