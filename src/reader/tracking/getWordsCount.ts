import { AppConstants } from '@/core/constants/AppConstants'

/** As the book's files count them; 0 when they do not say. */
export const getWordsCount = (paragraph: Element | null): number =>
  parseInt(paragraph?.getAttribute(AppConstants.WORD_COUNT_ATTRIBUTE) ?? '') || 0
