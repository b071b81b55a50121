import { InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'

/**
 * Returns the spans into which `ContentDecorator.wrapWords` has put the words. They contain no white space, so the sum
 * of their lengths is a stable offset.
 */
const getWordSpans = (paragraph: Element): Element[] => [...paragraph.querySelectorAll('[data-wi]')]

const getTextLength = (element: Element): number => element.textContent.length

/** Returns the locator, such as "12.7.9", of a word's span that `wrapWords` has created. */
export function getLocatorByWordElement(word: Element): string {
  const paragraph = word.closest('[data-ww]')
  const paragraphNumber = /\d+/.exec(paragraph?.id ?? '')?.[0]
  if (!paragraph || !paragraphNumber) throw new Error('The words of this paragraph are not wrapped')
  const spans = getWordSpans(paragraph)
  const start = spans.slice(0, spans.indexOf(word)).reduce((sum, span) => sum + getTextLength(span), 0)
  return `${paragraphNumber}.${start}.${start + getTextLength(word)}`
}

/**
 * Finds the span of the word that starts at the range's start offset, in the paragraph of the range's end. If the range
 * starts at the end of the paragraph, returns the last word. The function with this name in `WordElementUtils` creates
 * an element around the whole range instead.
 */
export function getWordDomWrapper(range: PublicationLocator): Element | null | undefined {
  const paragraph =
    range instanceof InTextRangeLocator && document.getElementById(range.endLocator.prefixedParagraphId)
  if (!paragraph) return null
  const spans = getWordSpans(paragraph)
  let offset = 0
  for (const span of spans) {
    if (offset === range.startLocator.logicalCharOffset) return span
    offset += getTextLength(span)
  }
  return offset === range.startLocator.logicalCharOffset ? spans.at(-1) : undefined
}
