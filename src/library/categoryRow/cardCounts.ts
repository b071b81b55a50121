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
  const widthWithGap = cardWidth + gap
  const count = cardWidth && Math.floor(rowWidth / widthWithGap)
  // `count` includes a gap after the last card, which does not exist. Without this gap, one more card may fit.
  return count ? Math.floor(rowWidth / (widthWithGap - gap / count)) : 0
}

/** Returns how many cards are rendered before and after the visible ones. */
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
