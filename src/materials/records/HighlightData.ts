/** The classes and the attribute of a material's marks in the text. */
export interface HighlightData {
  /** The start of the class that contains the material's id. */
  prefix: string
  /** The class of all marks for this type of material. */
  readerClass: string
  /** The attribute that contains the material's id. */
  idAttribute: string
}
