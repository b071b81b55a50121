import { AppConstants } from '@/core/constants/AppConstants'
import { getLogger } from '@/core/logging/Logger'
import type { BookState } from '@/reader/publication/book/BookState'
import { extractParagraphText } from '@/reader/publication/book/extractParagraphText'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { createDetachedElement } from '@/reader/text/createDetachedElement'
import { InTextLocator, InTextRangeLocator, type RangeLocator } from '@/reader/text/LocatorModel'
import { countStableLength, sliceByStableOffsets } from '@/reader/text/stableOffsets'

/** A selected text with the words before and after it, for the report of a typing error. */
interface TextWithContext {
  text: string
  prevText?: string
  nextText?: string
}

const { TYPO_MAX_SYMBOLS_FOR_NEARBY, TYPO_NEARBY_SYMBOLS, TYPO_NEARBY_WORDS } = AppConstants

const logger = getLogger('BookStore')

function getParaText({ contentIndex }: BookState, paraId: string): string {
  const entry = contentIndex[paraId]
  return entry ? extractParagraphText(entry) : ''
}

/** Returns an element with the markup of the paragraph in which a range starts. */
function createParaElement({ contentIndex }: BookState, range: RangeLocator): HTMLElement {
  const id = ContentDomUtils.getPrefixedParagraphId(range) ?? ''
  return createDetachedElement(contentIndex[id]?.paragraph ?? '')
}

/** Splits a range into one range for each paragraph. */
function splitByParagraphs(
  state: BookState,
  { startLocator, endLocator }: InTextRangeLocator,
): InTextRangeLocator[] {
  const first = startLocator._paragraphNumber
  const last = endLocator._paragraphNumber
  return Array.from({ length: last - first + 1 }, (_, index) => {
    const number = first + index
    const start = number === first ? startLocator.logicalCharOffset : 0
    const length = countStableLength(getParaText(state, `para_${number}`))
    // If the paragraph is not loaded, `length` is 0, but the end must not be before the start.
    const end = number === last ? endLocator.logicalCharOffset : Math.max(length, start)
    return new InTextRangeLocator(new InTextLocator(number, start), new InTextLocator(number, end))
  })
}

const getTextInParagraph = (state: BookState, { startLocator, endLocator }: InTextRangeLocator): string =>
  sliceByStableOffsets(
    getParaText(state, startLocator.prefixedParagraphId),
    startLocator.logicalCharOffset,
    endLocator.logicalCharOffset,
  )

const isInOneParagraph = ({ startLocator, endLocator }: RangeLocator): boolean =>
  startLocator.equalsByBasis(endLocator)

const getRangeText = (state: BookState, range: InTextRangeLocator): string =>
  isInOneParagraph(range)
    ? getTextInParagraph(state, range)
    : splitByParagraphs(state, range)
        .map((part) => getTextInParagraph(state, part))
        .filter(Boolean)
        .join('\n\n')

function getTextWithContext(state: BookState, range: InTextRangeLocator): TextWithContext {
  const text = getRangeText(state, range)
  const start = range.startLocator.logicalCharOffset
  const end = range.endLocator.logicalCharOffset
  if (!isInOneParagraph(range) || end - start > TYPO_MAX_SYMBOLS_FOR_NEARBY) return { text }
  const paragraph = getParaText(state, range.startLocator.prefixedParagraphId)
  const textBefore = sliceByStableOffsets(paragraph, Math.max(0, start - TYPO_NEARBY_SYMBOLS), start)
  const textAfter = sliceByStableOffsets(paragraph, end, end + TYPO_NEARBY_SYMBOLS)
  return {
    prevText: textBefore.split(' ').slice(-TYPO_NEARBY_WORDS).join(' '),
    text,
    nextText: textAfter.split(' ').slice(0, TYPO_NEARBY_WORDS).join(' '),
  }
}

/** Getters for the text of paragraphs. Paragraphs that are not loaded count as empty. */
export const textGetters = {
  getParaTextByParaId:
    (state: BookState) =>
    (_publicationId: string, paraId: string): string =>
      getParaText(state, paraId),
  getParaElementByLocator:
    (state: BookState) =>
    (range: RangeLocator): HTMLElement =>
      createParaElement(state, range),
  getTextByRangeLocator:
    (state: BookState) =>
    (range: InTextRangeLocator): string =>
      getRangeText(state, range),
  getTextWithContextByLocators:
    (state: BookState) =>
    (range: InTextRangeLocator): TextWithContext =>
      getTextWithContext(state, range),
  /** Despite its name, does not return text, but ranges: one for each paragraph of the given range. */
  getTextSelectionForParaRange:
    (state: BookState) =>
    (range: InTextRangeLocator): InTextRangeLocator[] =>
      splitByParagraphs(state, range),
  getParagraphHtmlByInTextRangeLocator:
    (state: BookState) =>
    (range: InTextRangeLocator, unwrappedSelectors: string[] = []): string => {
      if (isInOneParagraph(range)) {
        // This can be one paragraph of a longer selection, and may no longer be rendered. Its markup then comes from
        // the store.
        const paragraph = ContentDomUtils.getParaDomWrapper(range) ?? createParaElement(state, range)
        return ContentTextUtils.getParagraphHtmlByInTextRangeLocator(range, unwrappedSelectors, paragraph)
      }
      // Ranges over several paragraphs are not supported.
      logger.warn(`Try get html structure by locator ${range.serialize()}`)
      return ''
    },
  getParaMetaByLocator:
    (state: BookState) =>
    (range: RangeLocator): { paraNum: string } => ({
      paraNum: ContentDomUtils.getParaNumFromPara(createParaElement(state, range)),
    }),
}
