/** Returns the total reading time in ms. Unknown times count as 0. */
export const sumReadingTime = (publications: readonly { readingTime?: number }[]): number =>
  publications.reduce((sum, { readingTime }) => sum + (readingTime || 0), 0)
