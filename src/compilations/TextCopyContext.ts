/** A quote or a book with its source, ready to be pasted elsewhere. */
export interface TextCopyContext {
  quote: string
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
