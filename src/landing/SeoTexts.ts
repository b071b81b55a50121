export interface SeoText {
  /** The name from which the address of the page is made. */
  promptWord: string
  title: string
  description: string
}

/** What search engines read about the pages of categories, genres and authors. */
export const SeoTexts: Record<'category' | 'genre' | 'author', SeoText[]> = {
  category: [],
  genre: [],
  author: [],
}
