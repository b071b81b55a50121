import { debounce } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { createDetachedElement } from '@/reader/text/createDetachedElement'
import { SearchResultDecorator } from '@/reader/text/SearchResultDecorator'
import type { Quote } from '@/reader/text/textSearch'

interface TextOffset {
  logicalCharOffset: number
}

interface ParagraphRecord {
  /** Markup. */
  paragraph: string
  /** The same markup with highlights. Set by `debHighlight`. */
  paragraphHighlight?: string
}

const { SEARCH_REQ_DECORATOR_CLASS, SENTENCE_DECORATOR_CLASS } = AppConstants

/** Highlights single words of a search. Despite its name, `stems` contains whole words. */
function highlightStems(stems: string[] | null | undefined, element: Element): void {
  if (stems?.length) SearchResultDecorator.decorateSearchWords(stems, element, SEARCH_REQ_DECORATOR_CLASS)
}

/** Highlights the phrases of a search. */
function highlightQuotes(quotes: Quote[] | null | undefined, element: Element): void {
  if (quotes?.length) SearchResultDecorator.decorateSearchQuotes(quotes, element, SEARCH_REQ_DECORATOR_CLASS)
}

/** Highlights the part of a paragraph that belongs to the passage to which a link or a search result leads. */
function highlightSelection(
  selection: { start: TextOffset; end: TextOffset } | null | undefined,
  element: Element,
): void {
  if (!selection) return
  const { start, end } = selection
  ContentDecorator.decorateStableOffsets(
    [[start.logicalCharOffset, end.logicalCharOffset]],
    element,
    SENTENCE_DECORATOR_CLASS,
  )
}

/** Removes all highlights that the functions above have added, including that of the passage. */
function undecorateSearchResults(element: Element): void {
  ContentDecorator.undecorateByClass(SEARCH_REQ_DECORATOR_CLASS, element)
  ContentDecorator.undecorateByClass(SENTENCE_DECORATOR_CLASS, element)
}

/**
 * Adds search highlights to the markup of paragraphs that are not in the page. Waits until the user has stopped typing.
 * Each of the `stemLists` is highlighted like the `stems` of `highlightStems`. Nothing calls this function at present.
 */
const debHighlight = debounce((records: ParagraphRecord[], stemLists: string[][], quotes: Quote[]): void => {
  for (const record of records) {
    const element = createDetachedElement(record.paragraph)
    stemLists.forEach((stems) => highlightStems(stems, element))
    highlightQuotes(quotes, element)
    record.paragraphHighlight = element.innerHTML
  }
}, 100)

/**
 * Highlights search results in paragraphs, and the passage to which a link leads. Despite the name, nothing scrolls
 * here.
 */
export const ReaderScrollUtils = {
  highlightStems,
  highlightQuotes,
  highlightSelection,
  undecorateSearchResults,
  debHighlight,
}
