import { AppConstants } from '@/core/constants/AppConstants'
import { deserialize, type InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'

/** A side of a selection whose paragraph is known by its block id only. */
export interface BlockPosition {
  blockId: string
  logicalCharOffset: number
}

export interface SelectionHighlight {
  start: PublicationLocator | BlockPosition
  end: PublicationLocator | BlockPosition
}

const SEPARATOR = AppConstants.SELECTION_RANGE_SEPARATOR
const DECIMAL_NUMBER = /^\d+(\.\d*)?$/

function readBlockPosition(text: string): BlockPosition {
  const [blockId = '', offset] = text.split('.')
  const logicalCharOffset = Number(offset)
  if (!(logicalCharOffset >= 0)) throw new Error(`No offset in ${text}`)
  return { blockId, logicalCharOffset }
}

function readSides<T>(text: string, read: (side: string) => T): { start: T; end: T } | null {
  const [start, end] = text.split(SEPARATOR)
  return start === undefined || end === undefined ? null : { start: read(start), end: read(end) }
}

export const SelectionStringUtils = {
  createSelectionStringFromLocator({ startLocator, endLocator }: InTextRangeLocator): string {
    const start = `${startLocator.paragraphId}.${startLocator.logicalCharOffset}`
    const end = `${endLocator.paragraphId}.${endLocator.logicalCharOffset}`
    return start + SEPARATOR + end
  },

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

  /** Reads the selection of a link; null when it cannot be read. */
  createSelectionHighlightFromString(text: unknown): SelectionHighlight | null {
    if (typeof text !== 'string' || !text.trim()) return null
    const [start = ''] = text.split(SEPARATOR)
    try {
      return start === '' || DECIMAL_NUMBER.test(start)
        ? readSides(text, deserialize)
        : readSides(decodeURIComponent(text), readBlockPosition)
    } catch {
      return null
    }
  },

  parseRawStems(stems?: string[] | null): string[] {
    return (stems ?? []).filter((stem) => stem.trim())
  },

  parseRawQuotes(quotes?: (string | null | undefined)[] | null): string[][][] {
    return (quotes ?? []).map((quote) => (quote?.split(/\s+/) ?? []).filter(Boolean).map((word) => [word]))
  },
}
