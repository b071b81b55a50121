import { AppConstants } from '@/core/constants/AppConstants'

interface ScreenSize {
  narrow: boolean
  normal: boolean
}

interface ColumnSize {
  libraryColumnTwo: boolean
  libraryColumnFour: boolean
}

/** How many card places fit in a row; the last card needs no gap, which the places share out. */
export function countFittingCards(rowWidth: number, cardWidth: number, gap: number): number {
  const slotWidth = cardWidth + gap
  const slots = cardWidth && Math.floor(rowWidth / slotWidth)
  return slots ? Math.floor(rowWidth / (slotWidth - gap / slots)) : 0
}

/** How many cards are drawn beyond the visible ones on each side. */
export function countExtraCards(screen: ScreenSize, columns: ColumnSize): number {
  if (columns.libraryColumnTwo) return AppConstants.BOOKS_IN_ROW_TWO
  if (screen.narrow) return AppConstants.BOOKS_IN_ROW_NARROW
  if (columns.libraryColumnFour) return AppConstants.BOOKS_IN_ROW_FOUR
  return screen.normal ? AppConstants.BOOKS_IN_ROW_NORMAL : AppConstants.BOOKS_IN_ROW_WIDE
}

/** A row of more books leads to the page of its category. */
export const getMaxBooksWithoutLink = ({ narrow }: ScreenSize): number =>
  narrow
    ? AppConstants.MAX_BOOKS_IN_LIBRARY_REDUCED_CATEGORY_MOBILE
    : AppConstants.MAX_BOOKS_IN_LIBRARY_REDUCED_CATEGORY
