import { AppConstants } from '@/core/constants/AppConstants'
import { escapeText } from '@/core/SafeMarkup'
import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'
import { SearchResultDecorator } from '@/reader/text/SearchResultDecorator'
import { createQuoteFromSentence, type Quote } from '@/reader/text/textSearch'

const getLetters = (word: string): string => replaceLatinDiacritic(word).replace(/\p{P}/gu, '').toLowerCase()

/** The filter's words, also as the text writes them: with other quotation marks, or with accents. */
function createQuote(filterText: string, text: string): Quote {
  const written = createQuoteFromSentence(text).flat()
  return createQuoteFromSentence(filterText).map((forms) => {
    const letters = forms.map(getLetters)
    return [...forms, ...written.filter((word) => letters.includes(getLetters(word)))]
  })
}

/** Plain text as markup, with marks around the words that the filter looks for. */
export function highlightFilterText(text: string, filterText = ''): string {
  const markup = escapeText(text)
  if (!filterText.trim()) return markup
  const element = document.createElement('div')
  element.innerHTML = markup
  SearchResultDecorator.decorateSearchQuotes(
    [createQuote(filterText, text)],
    element,
    AppConstants.NOTE_FILTER_HIGHLIGHT_CLASS,
  )
  return element.innerHTML
}
