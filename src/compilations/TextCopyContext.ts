import { escapeText } from '@/core/SafeMarkup'
import type { CopiedText } from '@/platform/ClipboardUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The selected text, which can extend over several paragraphs. */
export interface SelectedRange {
  locator: InTextRangeLocator
  bookId: string
}

/** The selected text of one paragraph. */
export interface TextBlock {
  text: string
  locator: InTextRangeLocator
}

/** The text that the user copies: a quote with its source and a link, or only the link of a book. */
export interface TextCopyContext {
  quote: string
  /** Opens the book at the quote. Replaced by a short link when there is one. */
  shareLink: string
  /** Whether the title of the book already contains the author. At present, no caller sets this. */
  isAuthorInTitle: boolean
  author: string
  paraNum: string | number
  bookName: string
}

export const createTextCopyContext = (values: Partial<TextCopyContext> = {}): TextCopyContext => ({
  quote: '',
  shareLink: '',
  isAuthorInTitle: false,
  author: '',
  paraNum: '',
  bookName: '',
  ...values,
})

/** Separates the parts of the plain text by a line of four spaces. */
const SEPARATOR = '\n    \n'

function formatSource({ isAuthorInTitle, author, bookName, paraNum }: TextCopyContext): string {
  const parts = [isAuthorInTitle ? '' : author, `"${bookName}"`, paraNum ? String(paraNum) : '']
  return parts.filter(Boolean).join(', ')
}

/** Returns the text to copy, as plain text and as HTML. */
export function getCopyRepresentation(context: TextCopyContext): CopiedText {
  const { quote, shareLink } = context
  const source = formatSource(context)
  return {
    text: [quote, source, shareLink].join(SEPARATOR),
    html: `${escapeText(quote)}<br><br><a href="${escapeText(shareLink)}">${escapeText(source)}</a>`,
  }
}
