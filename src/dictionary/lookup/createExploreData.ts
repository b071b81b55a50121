import { parseSentences } from '@/core/text/parseSentences'
import type { AppStore } from '@/core/store'
import { createEmptyExploreData, toTerm, type ExploreData } from '@/dictionary/lookup/ExploreData'
import { getLogger } from '@/core/logging/Logger'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, type RangeLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { countStableLength } from '@/reader/text/stableOffsets'

/** What the reader tells of a selection. */
export interface LookupSelection {
  selectedLocator: RangeLocator | null
  publicationId: string
  /** The paragraph in which the selection begins. */
  selectedPara: Element | null
  sentenceLanguage?: string
  translatorLanguage: ExploreData['translatorLanguage']
}

const logger = getLogger('WikiStore')

/** By the place of the selection: its words may stand in two sentences. */
export function findSentence(text: string, language: string, startOffset: number): string {
  let end = 0
  return (
    parseSentences(text.trim(), language).find((sentence) => {
      end += countStableLength(sentence)
      return end > startOffset
    }) ?? ''
  )
}

/** Nothing of an earlier selection stays when there is nothing to ask. */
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
  const term = toTerm(ContentTextUtils.extractContentByRangeLocator(selectedLocator) ?? '')
  if (!term) {
    const place = selectedLocator.serialize()
    logger.info(`Did not find term to create explore data for dictionary by selectedLocator: ${place}`)
    return createEmptyExploreData()
  }
  const text = selectedPara ? extractContent(selectedPara) : ''
  const sentence = findSentence(text, sentenceLanguage, start.logicalCharOffset)
  return { term, sentence, translatorLanguage, sentenceLanguage, selectedLocator, publicationId }
}
