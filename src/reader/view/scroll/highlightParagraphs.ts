import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/readerStore'
import type { TextHighlight } from '@/reader/publication/TextHighlight'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, ParagraphLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { ReaderScrollUtils } from '@/reader/text/ReaderScrollUtils'

/** Attribute of all paragraphs that `highlightParagraphs` has handled, even if it found nothing to highlight. */
const HANDLED_ATTRIBUTE = 'highlighted'

const logger = getLogger('BookScroll')

const getParaId = (locator: PublicationLocator): string =>
  locator instanceof ParagraphLocator ? locator.prefixedParagraphId : ''

const getOffset = (locator: PublicationLocator): number =>
  locator instanceof InTextLocator ? locator.logicalCharOffset : 0

export interface HighlightedPassage {
  start: PublicationLocator
  end: PublicationLocator
  paraIds: Set<string>
}

/**
 * Returns the passage to which a link or a search result leads. Returns undefined if there are only search words, or if
 * the passage no longer exists because the book was published again.
 */
export function findHighlightedPassage(
  container: HTMLElement,
  highlight: TextHighlight,
  store: ReadStore,
): HighlightedPassage | undefined {
  if (!highlight.selection) return undefined
  try {
    const start = highlight.getStartLocator(container, store)
    const end = highlight.getEndLocator(container, store)
    const range = store.getters['BookStore/getParagraphsRange'](getParaId(start), getParaId(end))
    return { start, end, paraIds: new Set(range.map(({ id }) => id)) }
  } catch (error) {
    logger.warn(`The passage to highlight is not in this book: ${error}`)
    return undefined
  }
}

/** Makes `highlightParagraphs` handle all paragraphs again. Called before another highlight is shown. */
export const resetHighlightedParagraphs = (container: HTMLElement): void =>
  container
    .querySelectorAll(`[${HANDLED_ATTRIBUTE}]`)
    .forEach((paragraph) => paragraph.removeAttribute(HANDLED_ATTRIBUTE))

/**
 * Highlights the search words and the passage in all rendered paragraphs that have not been handled yet. Calls
 * `getPassage` only if there is such a paragraph, because the passage cannot be found before the text is loaded.
 */
export function highlightParagraphs(
  container: HTMLElement,
  highlight: TextHighlight,
  getPassage: () => HighlightedPassage | undefined,
): void {
  for (const paragraph of ContentDomUtils.getParagraphElements(container)) {
    if (paragraph.hasAttribute(HANDLED_ATTRIBUTE)) continue
    const passage = getPassage()
    const length = ContentTextUtils.calculateContentStableLength(paragraph)
    const selection = passage?.paraIds.has(paragraph.id) && {
      start: { logicalCharOffset: paragraph.id === getParaId(passage.start) ? getOffset(passage.start) : 0 },
      end: { logicalCharOffset: paragraph.id === getParaId(passage.end) ? getOffset(passage.end) : length },
    }
    try {
      ReaderScrollUtils.highlightStems(highlight.stems, paragraph)
      ReaderScrollUtils.highlightQuotes(highlight.quotes, paragraph)
      if (selection) ReaderScrollUtils.highlightSelection(selection, paragraph)
    } catch (error) {
      logger.warn(`${paragraph.id} was not highlighted: ${error}`)
    }
    paragraph.setAttribute(HANDLED_ATTRIBUTE, '')
  }
}
