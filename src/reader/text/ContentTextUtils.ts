import { EnglishTextUtils } from '@/core/text/EnglishTextUtils'
import { SearchTextUtils } from '@/core/text/SearchTextUtils'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { extractContent, getCountedTextNodes, isArtificialTextNode } from '@/reader/text/paragraphText'
import * as stableOffsets from '@/reader/text/stableOffsets'
import * as textCleaning from '@/reader/text/textCleaning'
import * as textSearch from '@/reader/text/textSearch'
import * as textSegments from '@/reader/text/textSegments'

interface TtsLimits {
  maxWordsNumber: number
  supportedLanguages?: string[]
}

const calculateContentStableLength = (paragraph: Element): number =>
  stableOffsets.countStableLength(extractContent(paragraph))

/** Start of the word in which an offset falls; an offset at a word's end belongs to that word. */
function getPreviousStableOffset(offset: number, paragraph: Element): number | null {
  if (offset === 0) return null
  const words = stableOffsets.collectWordsStableOffsets(extractContent(paragraph))
  const word = words.find(([, end]) => end >= offset)
  return word ? word[0] : (words.at(-1)?.[1] ?? 0)
}

/** End of the word in which an offset falls; an offset at a word's end belongs to the next word. */
function getNextStableOffset(offset: number, paragraph: Element): number | null {
  const words = stableOffsets.collectWordsStableOffsets(extractContent(paragraph))
  return words.find(([, end]) => end > offset)?.[1] ?? null
}

function extractContentByRangeLocator(range: PublicationLocator): string | null {
  if (!(range instanceof InTextRangeLocator) || !range.startLocator.equalsByBasis(range.endLocator))
    return null
  const paragraph = ContentDomUtils.getParaByRangeLocator(range)
  if (!paragraph) throw new Error(`No paragraph in the page for ${range}`)
  const text = extractContent(paragraph)
  const [start, end] = [range.startLocator, range.endLocator].map(({ logicalCharOffset }) =>
    stableOffsets.recoverRealOffset(logicalCharOffset, text),
  )
  return text.slice(start ?? text.length, end)
}

/** The markup that a range covers, with the elements of the given selectors replaced by what they hold. */
function getParagraphHtmlByInTextRangeLocator(
  range: InTextRangeLocator,
  unwrappedSelectors: string[],
  paragraph: Element | null = ContentDomUtils.getParaDomWrapper(range),
): string {
  if (!paragraph) throw new Error(`No paragraph in the page for ${range}`)
  const { startLocator, endLocator } = range
  const segments = textSegments.convertIntoDomLocatorBlock(
    [startLocator.logicalCharOffset, endLocator.logicalCharOffset],
    paragraph,
  )
  const [first, last] = [segments[0], segments.at(-1)]
  if (!first || !last) return ''
  const covered = new Range()
  covered.setStart(first.textNode, first.start)
  covered.setEnd(last.textNode, last.end)
  const copy = document.createElement('template')
  copy.content.append(covered.cloneContents())
  if (unwrappedSelectors.length) {
    copy.content
      .querySelectorAll(unwrappedSelectors.join())
      .forEach((element) => element.replaceWith(...element.childNodes))
  }
  return copy.innerHTML
}

function countSpokenWords(text: string, language: string): number {
  if (language === 'fr') return EnglishTextUtils.splitByWords(text).length
  const { languagesConfig, tokenizing } = SearchTextUtils
  return tokenizing(text, language in languagesConfig ? language : languagesConfig.defaultLang).length
}

function validateTtsText(
  text: string,
  language: string,
  { maxWordsNumber, supportedLanguages }: TtsLimits,
): { valid: boolean; message: string } {
  if (!text.trim()) return { valid: false, message: `text is empty text: ${text}` }
  if (supportedLanguages && !supportedLanguages.includes(language)) {
    return { valid: false, message: `lang is unsupported: ${language}` }
  }
  const count = countSpokenWords(text, language)
  if (count > 0 && count <= maxWordsNumber) return { valid: true, message: '' }
  const message = `the text must consist of a number of words more than 0 and low then ${maxWordsNumber} text: ${text}`
  return { valid: false, message }
}

const extractContentForLegacyHighlighter = (element: Element): string =>
  getCountedTextNodes(element)
    .map(({ data }) => data)
    .join('')

/**
 * Positions in a paragraph are stable offsets: the number of non-whitespace characters before them.
 * They stay true while words are wrapped, marks come and go and lines break elsewhere.
 */
export const ContentTextUtils = {
  ...stableOffsets,
  ...textSegments,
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
