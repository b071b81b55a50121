/** Returns the authors as one text, separated by a comma and a space. */
export const authorFormatting = (author?: string | string[] | null): string =>
  (typeof author === 'string' ? author.split(',') : (author ?? [])).join(', ').replace(/\s{2,}/g, ' ')
