import type { ReadStore } from '@/core/readerStore'
import type { TextHighlight } from '@/reader/publication/TextHighlight'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, ParagraphLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { ReaderScrollUtils } from '@/reader/text/ReaderScrollUtils'

const DONE = 'highlighted'

const getParaId = (locator: PublicationLocator): string =>
  locator instanceof ParagraphLocator ? locator.prefixedParagraphId : ''

const getOffset = (locator: PublicationLocator): number =>
  locator instanceof InTextLocator ? locator.logicalCharOffset : 0

/** Marks search hits in all drawn paragraphs, and the selected passage where it lies. */
export function drawSearchHighlight(
  container: HTMLElement,
  highlight: TextHighlight,
  store: ReadStore,
  onError: (error: unknown) => void,
): void {
  const start = highlight.getStartLocator(container, store)
  const end = highlight.getEndLocator(container, store)
  const [first, last] = [getParaId(start), getParaId(end)]
  const selected = new Set(store.getters['BookStore/getParagraphsRange'](first, last).map(({ id }) => id))

  for (const paragraph of ContentDomUtils.getParagraphElements(container)) {
    if (paragraph.hasAttribute(DONE)) continue
    const length = ContentTextUtils.calculateContentStableLength(paragraph)
    const selection = selected.has(paragraph.id) && {
      start: { logicalCharOffset: paragraph.id === first ? getOffset(start) : 0 },
      end: { logicalCharOffset: paragraph.id === last ? getOffset(end) : length },
    }
    try {
      ReaderScrollUtils.highlightStems(highlight.stems, paragraph)
      ReaderScrollUtils.highlightQuotes(highlight.quotes, paragraph)
      if (selection) ReaderScrollUtils.highlightSelection(selection, paragraph)
    } catch (error) {
      onError(error)
    }
    paragraph.setAttribute(DONE, '')
  }
}
