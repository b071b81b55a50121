import { AppConstants } from '@/core/constants/AppConstants'

interface ScreenSize {
  narrow: boolean
  normal: boolean
}

interface ColumnSize {
  libraryColumnTwo: boolean
  libraryColumnFour: boolean
}

/** Returns how many cards fit into a row. All values are in px. */
export function countFittingCards(rowWidth: number, cardWidth: number, gap: number): number {
  if (!cardWidth) return 0
  const widthWithGap = cardWidth + gap
  const countWithGaps = Math.floor(rowWidth / widthWithGap)
  if (!countWithGaps) return 0
  // There is no gap after the last card. Its width is shared among all cards, so one more may fit.
  return Math.floor(rowWidth / (widthWithGap - gap / countWithGaps))
}

/**
 * Returns how many cards are rendered before and after the visible ones. The sizes overlap: a screen with two columns
 * is also narrow, and one with four columns is also normal.
 */
export function countOffscreenCards(screen: ScreenSize, columns: ColumnSize): number {
  if (columns.libraryColumnTwo) return AppConstants.BOOKS_IN_ROW_TWO
  if (screen.narrow) return AppConstants.BOOKS_IN_ROW_NARROW
  if (columns.libraryColumnFour) return AppConstants.BOOKS_IN_ROW_FOUR
  return screen.normal ? AppConstants.BOOKS_IN_ROW_NORMAL : AppConstants.BOOKS_IN_ROW_WIDE
}

/** A row with more books than this has a link to the page of its category. */
export const getMaxBooksWithoutLink = ({ narrow }: ScreenSize): number =>
  narrow
    ? AppConstants.MAX_BOOKS_IN_LIBRARY_REDUCED_CATEGORY_MOBILE
    : AppConstants.MAX_BOOKS_IN_LIBRARY_REDUCED_CATEGORY
