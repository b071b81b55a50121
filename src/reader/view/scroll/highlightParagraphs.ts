import { getLogger } from '@/core/logging/Logger'
import type { ReadStore } from '@/core/readerStore'
import type { TextHighlight } from '@/reader/publication/TextHighlight'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, ParagraphLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { ReaderScrollUtils } from '@/reader/text/ReaderScrollUtils'

const DONE = 'highlighted'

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

/** Search words come without one. A new edition of the book may have lost its block. */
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
    logger.warn(`The passage to mark is not in this book: ${error}`)
    return undefined
  }
}

/** So that another highlight is drawn in the same paragraphs. */
export const resetHighlightedParagraphs = (container: HTMLElement): void =>
  container.querySelectorAll(`[${DONE}]`).forEach((paragraph) => paragraph.removeAttribute(DONE))

/** Marks search hits in all drawn paragraphs that have none yet, and the selected passage where it lies. */
export function highlightParagraphs(
  container: HTMLElement,
  highlight: TextHighlight,
  getPassage: () => HighlightedPassage | undefined,
): void {
  for (const paragraph of ContentDomUtils.getParagraphElements(container)) {
    if (paragraph.hasAttribute(DONE)) continue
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
      logger.warn(`${paragraph.id} was not marked: ${error}`)
    }
    paragraph.setAttribute(DONE, '')
  }
}
