/** A quoted passage with its source. */
export interface SelectedTextMeta {
  text: string
  textLink: string
  paragraphNumber: string | number
  publicationAuthor: string
  publicationTitle: string
}

export const createSelectedTextMeta = (given: Partial<SelectedTextMeta> = {}): SelectedTextMeta => ({
  text: '',
  textLink: '',
  paragraphNumber: '',
  publicationAuthor: '',
  publicationTitle: '',
  ...given,
})
