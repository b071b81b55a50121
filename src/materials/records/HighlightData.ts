/** How a material's marks in the text are told from others. */
export interface HighlightData {
  prefix: string
  readerClass: string
  idAttribute: string
}
