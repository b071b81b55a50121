/** A selected passage with its source, for quotations. */
export interface SelectedTextMeta {
  text: string
  textLink: string
  paragraphNumber: string | number
  publicationAuthor: string
  publicationTitle: string
}

export const createSelectedTextMeta = (fields: Partial<SelectedTextMeta> = {}): SelectedTextMeta => ({
  text: '',
  textLink: '',
  paragraphNumber: '',
  publicationAuthor: '',
  publicationTitle: '',
  ...fields,
})
