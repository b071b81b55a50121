import { EnglishTextUtils } from '@/core/text/EnglishTextUtils'
import { SearchTextUtils } from '@/core/text/SearchTextUtils'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import * as domLocatorBlocks from '@/reader/text/domLocatorBlocks'
import { InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { extractContent, getNonArtificialTextNodes, isArtificialTextNode } from '@/reader/text/paragraphText'
import * as stableOffsets from '@/reader/text/stableOffsets'
import * as textCleaning from '@/reader/text/textCleaning'
import * as textSearch from '@/reader/text/textSearch'
import { findTextSegments } from '@/reader/text/textSegments'

/** Limits for texts that are read aloud by a text-to-speech service. */
interface TtsLimits {
  maxWordsNumber: number
  supportedLanguages?: string[]
}

const calculateContentStableLength = (paragraph: Element): number =>
  stableOffsets.countStableLength(extractContent(paragraph))

/**
 * Returns the previous word boundary: the start of the word that contains the offset or ends there. Returns null at the
 * start of the paragraph.
 */
function getPreviousStableOffset(offset: number, paragraph: Element): number | null {
  if (offset === 0) return null
  const words = stableOffsets.collectWordsStableOffsets(extractContent(paragraph))
  const word = words.find(([, end]) => end >= offset)
  return word ? word[0] : (words.at(-1)?.[1] ?? 0)
}

/**
 * Returns the next word boundary: the end of the word that contains the offset or starts there. Returns null at the end
 * of the paragraph.
 */
function getNextStableOffset(offset: number, paragraph: Element): number | null {
  const words = stableOffsets.collectWordsStableOffsets(extractContent(paragraph))
  return words.find(([, end]) => end > offset)?.[1] ?? null
}

/** Returns the text of a range, or null if the range is not within one paragraph. */
function extractContentByRangeLocator(range: PublicationLocator): string | null {
  if (!(range instanceof InTextRangeLocator) || !range.startLocator.equalsByBasis(range.endLocator))
    return null
  const paragraph = ContentDomUtils.getParaByRangeLocator(range)
  if (!paragraph) throw new Error(`The paragraph of ${range} is not in the page`)
  const text = extractContent(paragraph)
  const [start, end] = [range.startLocator, range.endLocator].map(({ logicalCharOffset }) =>
    stableOffsets.recoverRealOffset(logicalCharOffset, text),
  )
  return text.slice(start ?? text.length, end)
}

/** Returns the markup of a range. Elements that match `unwrappedSelectors` are replaced with their content. */
function getParagraphHtmlByInTextRangeLocator(
  range: InTextRangeLocator,
  unwrappedSelectors: string[],
  paragraph: Element | null = ContentDomUtils.getParaDomWrapper(range),
): string {
  if (!paragraph) throw new Error(`The paragraph of ${range} is not in the page`)
  const { startLocator, endLocator } = range
  const segments = findTextSegments(paragraph, [startLocator.logicalCharOffset, endLocator.logicalCharOffset])
  const [first, last] = [segments[0], segments.at(-1)]
  if (!first || !last) return ''
  const domRange = new Range()
  domRange.setStart(first.textNode, first.start)
  domRange.setEnd(last.textNode, last.end)
  const copy = document.createElement('template')
  copy.content.append(domRange.cloneContents())
  if (unwrappedSelectors.length) {
    copy.content
      .querySelectorAll(unwrappedSelectors.join())
      .forEach((element) => element.replaceWith(...element.childNodes))
  }
  return copy.innerHTML
}

function countWords(text: string, language: string): number {
  // The tokenizer of the search has no rule for French, and would return the text unsplit.
  if (language === 'fr') return EnglishTextUtils.splitByWords(text).length
  const { languagesConfig, tokenizing } = SearchTextUtils
  return tokenizing(text, language in languagesConfig ? language : languagesConfig.defaultLang).length
}

/** Checks whether a text is short enough, and in a supported language, to be read aloud by a text-to-speech service. */
function validateTtsText(
  text: string,
  language: string,
  { maxWordsNumber, supportedLanguages }: TtsLimits,
): { valid: boolean; message: string } {
  if (!text.trim()) return { valid: false, message: `text is empty text: ${text}` }
  if (supportedLanguages && !supportedLanguages.includes(language)) {
    return { valid: false, message: `lang is unsupported: ${language}` }
  }
  const count = countWords(text, language)
  if (count > 0 && count <= maxWordsNumber) return { valid: true, message: '' }
  const message = `the text must consist of a number of words more than 0 and low then ${maxWordsNumber} text: ${text}`
  return { valid: false, message }
}

/**
 * Like `extractContent`, but without the white space that it returns for line breaks and footnote marks. At present,
 * nothing uses it.
 */
const extractContentForLegacyHighlighter = (element: Element): string =>
  getNonArtificialTextNodes(element)
    .map(({ data }) => data)
    .join('')

/**
 * Reads and searches the text of paragraphs. Positions in a paragraph are stable offsets: the number of characters
 * before them, without white space. Wrapping words or adding marks does not change them.
 */
export const ContentTextUtils = {
  ...stableOffsets,
  ...domLocatorBlocks,
  ...textSearch,
  ...textCleaning,
  extractContent,
  isArtificialTextNode,
  calculateContentStableLength,
  getPreviousStableOffset,
  getNextStableOffset,
  extractContentByRangeLocator,
  getParagraphHtmlByInTextRangeLocator,
  extractContentForLegacyHighlighter,
  validateTtsText,
}
