import { AppConstants } from '@/core/constants/AppConstants'

/** Reads the number of words from an attribute of the paragraph. Returns 0 if the attribute is missing. */
export const getWordsCount = (paragraph: Element | null): number =>
  parseInt(paragraph?.getAttribute(AppConstants.WORD_COUNT_ATTRIBUTE) ?? '') || 0
