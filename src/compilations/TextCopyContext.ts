import { escapeText } from '@/core/SafeMarkup'
import type { CopiedText } from '@/platform/ClipboardUtils'

/** A quote or a book with its source, ready to be pasted elsewhere. */
export interface TextCopyContext {
  quote: string
  /** Leads back to the quoted words; short where there is a short one. */
  shareLink: string
  isAuthorInTitle: boolean
  author: string
  paraNum: string | number
  bookName: string
}

export const createTextCopyContext = (given: Partial<TextCopyContext> = {}): TextCopyContext => ({
  quote: '',
  shareLink: '',
  isAuthorInTitle: false,
  author: '',
  paraNum: '',
  bookName: '',
  ...given,
})

function describeSource({ isAuthorInTitle, author, bookName, paraNum }: TextCopyContext): string {
  const parts = [isAuthorInTitle ? '' : author, `"${bookName}"`, paraNum ? String(paraNum) : '']
  return parts.filter(Boolean).join(', ')
}

export function getCopyRepresentation(context: TextCopyContext): CopiedText {
  const { quote, shareLink } = context
  const source = describeSource(context)
  return {
    text: [quote, source, shareLink].join('\n    \n'),
    html: `${escapeText(quote)}<br><br><a href="${escapeText(shareLink)}">${escapeText(source)}</a>`,
  }
}
