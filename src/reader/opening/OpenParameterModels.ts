import { TextHighlight } from '@/reader/publication/TextHighlight'
import { SelectionStringUtils } from '@/reader/text/SelectionStringUtils'

/** What a link or a search hit brings. */
export interface RawHighlight {
  stems?: string[] | null
  quotes?: string[] | null
  selectionString?: string | null
}

/** A quoted passage with its source. */
export interface SelectedTextMeta {
  text: string
  textLink: string
  paragraphNumber: string | number
  publicationAuthor: string
  publicationTitle: string
}

export const buildHighlightFromRawData = ({ stems, quotes, selectionString }: RawHighlight): TextHighlight =>
  new TextHighlight(
    SelectionStringUtils.parseRawStems(stems),
    SelectionStringUtils.parseRawQuotes(quotes),
    SelectionStringUtils.createSelectionHighlightFromString(selectionString),
  )

export const buildEmptyHighlight = (): TextHighlight => new TextHighlight()

export const createSelectedTextMeta = (given: Partial<SelectedTextMeta> = {}): SelectedTextMeta => ({
  text: '',
  textLink: '',
  paragraphNumber: '',
  publicationAuthor: '',
  publicationTitle: '',
  ...given,
})
