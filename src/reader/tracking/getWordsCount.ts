import { AppConstants } from '@/core/constants/AppConstants'

/** Returns the number of words that the book's markup contains for a paragraph, or 0 if there is none. */
export const getWordsCount = (paragraph: Element | null): number =>
  parseInt(paragraph?.getAttribute(AppConstants.WORD_COUNT_ATTRIBUTE) ?? '') || 0
