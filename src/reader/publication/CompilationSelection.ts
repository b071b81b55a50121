import { escapeText } from '@/core/SafeMarkup'
import type { PublicationParaInfo } from '@/library/records/createPublicationParaInfo'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** A piece of one paragraph, as compilations take it. */
export interface CompilationSelection {
  locator: InTextRangeLocator
  /** The sound of the paragraph, "" without narration. */
  audio: string
  type: 'Selection'
  /** Markup made by `convertTextToHtml`. */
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
