/** In ms; an unknown time counts 0. */
export const sumReadingTime = (publications: readonly { readingTime?: number }[]): number =>
  publications.reduce((sum, { readingTime }) => sum + (readingTime || 0), 0)
