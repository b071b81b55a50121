import type { ReadStore } from '@/core/readerStore'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { InTextLocator, InTextRangeLocator, PublicationLocator } from '@/reader/text/LocatorModel'
import { type SelectionHighlight, SelectionStringUtils } from '@/reader/text/SelectionStringUtils'
import type { Quote } from '@/reader/text/textSearch'

type Position = SelectionHighlight['start']

/** A highlight that was restored from JSON. It has no methods, and its locators are strings. */
export interface StoredHighlight {
  isEmpty: boolean
  stems: string[]
  quotes: Quote[]
  selection: object | null
}

/** Returns the selection for "nothing is selected": it starts and ends at the start of the publication. */
const createEmptySelection = (): SelectionHighlight | null =>
  SelectionStringUtils.createSelectionHighlightFromString('~')

const hasOffsetZero = (position: Position): boolean =>
  'logicalCharOffset' in position && position.logicalCharOffset === 0

/**
 * Returns whether there is nothing to highlight. With a selection from offset 0 to offset 0, this is true even if there
 * are search results.
 */
function isEmptyHighlight(stems: string[], quotes: Quote[], selection: SelectionHighlight | null): boolean {
  const hasSearchResults = stems.length > 0 || quotes.length > 0
  if (!selection) return !hasSearchResults
  const { start, end } = selection
  // A position with a block id is always a real selection.
  if (!(start instanceof PublicationLocator)) return false
  if (hasOffsetZero(start) && hasOffsetZero(end)) return true
  const isSelectionEmpty = start.serialize() === ''
  return isSelectionEmpty && !hasSearchResults
}

/** Converts a position to a locator. Searches for a block id on the page first, then in the index of the book. */
function toLocator(
  position: Position | undefined,
  scrollBlock: ParentNode,
  store: ReadStore,
): PublicationLocator {
  if (!position) throw new Error('The highlight has no selection')
  if (position instanceof PublicationLocator) return position
  const { blockId, logicalCharOffset } = position
  const paraId =
    ContentDomUtils.findParaIdByBlockId(blockId, scrollBlock) ??
    store.getters['BookStore/getParaIdByBlockId'](blockId)
  if (!paraId) throw new Error(`Paragraph with blockId ${blockId} not found`)
  return new InTextLocator(paraId, logicalCharOffset)
}

/** What the reader highlights when it opens a text: search results, or the passage that a link contains. */
export class TextHighlight {
  /** The single words of a search. Each is highlighted wherever it occurs as a whole word, not in other forms. */
  stems: string[]
  /** The phrases of a search. */
  quotes: Quote[]
  /** The passage of a link or search result. */
  selection: SelectionHighlight | null
  /** Whether there is nothing to highlight. */
  isEmpty: boolean

  constructor(stems: string[] = [], quotes: Quote[] = [], selection = createEmptySelection()) {
    this.stems = stems
    this.quotes = quotes
    this.selection = selection
    this.isEmpty = isEmptyHighlight(stems, quotes, selection)
  }

  getStartLocator(scrollBlock: ParentNode, store: ReadStore): PublicationLocator {
    return toLocator(this.selection?.start, scrollBlock, store)
  }

  getEndLocator(scrollBlock: ParentNode, store: ReadStore): PublicationLocator {
    return toLocator(this.selection?.end, scrollBlock, store)
  }

  getRangeLocator(scrollBlock: ParentNode, store: ReadStore): InTextRangeLocator {
    return new InTextRangeLocator(
      this.getStartLocator(scrollBlock, store),
      this.getEndLocator(scrollBlock, store),
    )
  }

  // Nothing calls the following two methods at present. They do not update `isEmpty`.
  setStem(stems: string[]): void {
    this.stems = stems
  }

  setQuotes(quotes: Quote[]): void {
    this.quotes = quotes
  }

  clearHighlight(): void {
    this.isEmpty = true
    this.stems = []
    this.quotes = []
    this.selection = createEmptySelection()
  }
}
