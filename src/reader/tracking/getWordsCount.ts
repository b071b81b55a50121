import { AppConstants } from '@/core/constants/AppConstants'

/** Returns the number of words that an attribute of the paragraph contains, or 0 without this attribute. */
export const getWordsCount = (paragraph: Element | null): number =>
  parseInt(paragraph?.getAttribute(AppConstants.WORD_COUNT_ATTRIBUTE) ?? '') || 0
