/** The user's position in a book as it is stored: locators as text, empty where there is none yet. */
export interface StoredPosition {
  /** The part of the text that was visible last. */
  readingArea: string
  /** The end of the last word that was heard. */
  audioCurrentLocator: string
  /** How far the user has read silently. */
  readingCurrentLocator: string
}
