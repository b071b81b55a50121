import { TextHighlight } from '@/reader/publication/TextHighlight'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

/** The highlight as a link or search result contains it, before it is parsed. */
export interface RawHighlight {
  stems?: string[] | null
  quotes?: string[] | null
  selectionString?: string | null
}

export const buildHighlightFromRawData = ({ stems, quotes, selectionString }: RawHighlight): TextHighlight =>
  new TextHighlight(
    SelectionStringUtils.parseRawStems(stems),
    SelectionStringUtils.parseRawQuotes(quotes),
    SelectionStringUtils.createSelectionHighlightFromString(selectionString),
  )

export const buildEmptyHighlight = (): TextHighlight => new TextHighlight()
