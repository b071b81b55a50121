import { escapeText } from '@/core/SafeMarkup'
import type { PublicationParaInfo } from '@/library/records/createPublicationParaInfo'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** A passage of one paragraph, as it is added to a compilation. */
export interface CompilationSelection {
  locator: InTextRangeLocator
  /** The permanent URL of the paragraph's audio, or "" if the paragraph is not narrated. */
  audio: string
  type: 'Selection'
  /** The text as markup, from `convertTextToHtml`. */
  content: string
  wordsCount: number
  language?: string
  alignment: ParagraphAlignment | []
  location: string
  publication: PublicationParaInfo
  blockId?: string | null
}

export const convertTextToHtml = (text: string): string => `<span class="itm-wrap">${escapeText(text)}</span>`

export const countWordsInText = (text: string): number => text.split(' ').length
