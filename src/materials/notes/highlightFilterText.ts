import { AppConstants } from '@/core/constants/AppConstants'
import { escapeText, type SafeMarkup } from '@/core/SafeMarkup'
import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'
import { SearchResultDecorator } from '@/reader/text/SearchResultDecorator'
import { createQuoteFromSentence, type Quote } from '@/reader/text/textSearch'

const normalizeWord = (word: string): string =>
  replaceLatinDiacritic(word).replace(/\p{P}/gu, '').toLowerCase()

/** Returns the words of the filter. Words of the text that differ only in accents, case or punctuation also match. */
function createFilterQuote(filterText: string, text: string): Quote {
  const textWords = createQuoteFromSentence(text).flat()
  return createQuoteFromSentence(filterText).map((forms) => {
    const normalizedForms = forms.map(normalizeWord)
    return [...forms, ...textWords.filter((word) => normalizedForms.includes(normalizeWord(word)))]
  })
}

/** Returns the plain text as markup, with the words of the filter highlighted. */
export function highlightFilterText(text: string, filterText = ''): SafeMarkup {
  const markup = escapeText(text)
  if (!filterText.trim()) return markup
  const element = document.createElement('div')
  element.innerHTML = markup
  SearchResultDecorator.decorateSearchQuotes(
    [createFilterQuote(filterText, text)],
    element,
    AppConstants.NOTE_FILTER_HIGHLIGHT_CLASS,
  )
  return element.innerHTML as SafeMarkup
}
