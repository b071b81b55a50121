import { AppConstants } from '@/core/constants/AppConstants'
import { escapeText } from '@/core/SafeMarkup'
import { SearchResultDecorator } from '@/reader/text/SearchResultDecorator'
import { createQuoteFromSentence } from '@/reader/text/textSearch'

/** Plain text as markup, with marks around the words that the filter looks for. */
export function markFilterText(text: string, filterText = ''): string {
  const markup = escapeText(text)
  if (!filterText.trim()) return markup
  const element = document.createElement('div')
  element.innerHTML = markup
  const quotes = [createQuoteFromSentence(filterText)]
  SearchResultDecorator.decorateSearchQuotes(quotes, element, AppConstants.NOTE_FILTER_HIGHLIGHT_CLASS)
  return element.innerHTML
}
