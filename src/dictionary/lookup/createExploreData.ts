import { parseSentences } from '@/core/text/parseSentences'
import type { AppStore } from '@/core/store'
import { createEmptyExploreData, extractTerm, type ExploreData } from '@/dictionary/lookup/ExploreData'
import { getLogger } from '@/core/logging/Logger'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, type RangeLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { countStableLength } from '@/reader/text/stableOffsets'

/** The selected text and the languages, as the reader passes them. */
export interface LookupSelection {
  selectedLocator: RangeLocator | null
  publicationId: string
  /** The paragraph in which the selection begins. */
  selectedPara: Element | null
  sentenceLanguage?: string
  translatorLanguage: ExploreData['translatorLanguage']
}

// This code belongs to `WikiStore`, but is loaded later.
const logger = getLogger('WikiStore')

/**
 * Returns the sentence in which the selection begins. `startOffset` is the number of characters before the selection,
 * without white space. The selected words are not enough to find it, because several sentences can contain them.
 */
export function findSentence(text: string, language: string, startOffset: number): string {
  let end = 0
  return (
    parseSentences(text.trim(), language).find((sentence) => {
      end += countStableLength(sentence)
      return end > startOffset
    }) ?? ''
  )
}

/** Returns the data to request a definition of the selected text, or empty data if it cannot be looked up. */
export function createExploreData({ getters }: AppStore, selection: LookupSelection): ExploreData {
  const {
    selectedLocator,
    publicationId,
    selectedPara,
    sentenceLanguage = '',
    translatorLanguage,
  } = selection
  if (!getters['ContextStore/isOnline']) return createEmptyExploreData()
  const start = selectedLocator?.startLocator
  if (!selectedLocator || !(start instanceof InTextLocator) || !publicationId) {
    logger.error(
      `Try create explore data for dictionary with invalid selectedLocator: ${selectedLocator?.serialize()} publicationId: ${publicationId}`,
    )
    return createEmptyExploreData()
  }
  const term = extractTerm(ContentTextUtils.extractContentByRangeLocator(selectedLocator) ?? '')
  if (!term) {
    logger.info(
      `Did not find term to create explore data for dictionary by selectedLocator: ${selectedLocator.serialize()}`,
    )
    return createEmptyExploreData()
  }
  const text = selectedPara ? extractContent(selectedPara) : ''
  const sentence = findSentence(text, sentenceLanguage, start.logicalCharOffset)
  return { term, sentence, translatorLanguage, sentenceLanguage, selectedLocator, publicationId }
}
