import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { extractContent } from '@/reader/text/paragraphText'
import { type OffsetPair, turnIntoStableOffsets } from '@/reader/text/stableOffsets'
import {
  locateSearchTermsInText,
  normalizingOverLoops,
  type Quote,
  searchQuoteRealOffsets,
} from '@/reader/text/textSearch'

function decorateSearchWords(terms: string[], element: Element, className: string): void {
  const text = extractContent(element)
  const matches = locateSearchTermsInText(terms, text)
  ContentDecorator.decorateStableOffsets(turnIntoStableOffsets(matches, text), element, className)
}

function decorateSearchQuotes(quotes: Quote[], element: Element, className: string): void {
  const text = extractContent(element)
  const matches = normalizingOverLoops(quotes.flatMap((quote) => searchQuoteRealOffsets(text, quote)))
  ContentDecorator.decorateStableOffsets(turnIntoStableOffsets(matches, text), element, className)
}

/** Highlights the results of a search in a paragraph. */
export const SearchResultDecorator = {
  decorateSearchWords,
  decorateSearchQuotes,
  decorateSearchWordsByOffsets(offsets: OffsetPair[], element: Element, className: string): void {
    ContentDecorator.decorateStableOffsets(offsets, element, className)
  },
  decorateSearchQuotesByOffsets(offsets: OffsetPair[], element: Element, className: string): void {
    ContentDecorator.decorateStableOffsets(normalizingOverLoops(offsets), element, className)
  },
  undecorateByClass: ContentDecorator.undecorateByClass,
}
