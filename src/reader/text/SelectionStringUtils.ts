import { AppConstants } from '@/core/constants/AppConstants'
import { deserialize, type InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'

/** The start or end of a selection. Unlike the paragraph id, `blockId` stays valid when the book is published again. */
export interface BlockPosition {
  blockId: string
  logicalCharOffset: number
}

/** The passage that a link highlights. */
export interface SelectionHighlight {
  start: PublicationLocator | BlockPosition
  end: PublicationLocator | BlockPosition
}

const SEPARATOR = AppConstants.SELECTION_RANGE_SEPARATOR
/** Matches a paragraph number, usually with an offset, such as "12.7". */
const PARAGRAPH_POSITION = /^\d+(\.\d*)?$/

function parseBlockPosition(text: string): BlockPosition {
  const [blockId = '', offset] = text.split('.')
  const logicalCharOffset = Number(offset)
  // Also true for NaN.
  if (!(logicalCharOffset >= 0)) throw new Error(`No offset in ${text}`)
  return { blockId, logicalCharOffset }
}

function parseStartAndEnd<T>(text: string, parse: (end: string) => T): { start: T; end: T } | null {
  const [start, end] = text.split(SEPARATOR)
  return start === undefined || end === undefined ? null : { start: parse(start), end: parse(end) }
}

/** Converts selections to text for links, such as "12.7~12.9", and the other way round. */
export const SelectionStringUtils = {
  createSelectionStringFromLocator({ startLocator, endLocator }: InTextRangeLocator): string {
    const start = `${startLocator.paragraphId}.${startLocator.logicalCharOffset}`
    const end = `${endLocator.paragraphId}.${endLocator.logicalCharOffset}`
    return start + SEPARATOR + end
  },

  /**
   * Converts a selection to text with block ids, which stay valid when the book is published again. Without
   * `startBlockId`, uses the paragraph ids.
   */
  createSelectionStringWithBlockId(
    range: InTextRangeLocator,
    startBlockId?: string | null,
    endBlockId?: string | null,
  ): string {
    if (!startBlockId) return SelectionStringUtils.createSelectionStringFromLocator(range)
    const start = `${startBlockId}.${range.startLocator.logicalCharOffset}`
    const end = `${endBlockId || startBlockId}.${range.endLocator.logicalCharOffset}`
    return start + SEPARATOR + end
  },

  /** Parses the selection of a link. Returns null if it is missing or damaged. */
  createSelectionHighlightFromString(text: unknown): SelectionHighlight | null {
    if (typeof text !== 'string' || !text.trim()) return null
    const [start = ''] = text.split(SEPARATOR)
    // An empty start is the start of the publication. Everything else begins with a block id.
    const hasParagraphNumbers = start === '' || PARAGRAPH_POSITION.test(start)
    try {
      return hasParagraphNumbers
        ? parseStartAndEnd(text, deserialize)
        : parseStartAndEnd(decodeURIComponent(text), parseBlockPosition)
    } catch {
      return null
    }
  },

  /** Removes blank texts from the words to highlight. */
  parseRawStems(stems?: string[] | null): string[] {
    return (stems ?? []).filter((stem) => stem.trim())
  },

  /** Splits the phrases to highlight into words. See `Quote` for the result. */
  parseRawQuotes(quotes?: (string | null | undefined)[] | null): string[][][] {
    return (quotes ?? []).map((quote) => (quote?.split(/\s+/) ?? []).filter(Boolean).map((word) => [word]))
  },
}
