/** Where the user is in a book, as texts; empty where he was not yet. */
export interface ReadingPlace {
  readingArea: string
  audioCurrentLocator: string
  readingCurrentLocator: string
}
