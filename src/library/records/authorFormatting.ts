/** Joins the authors to one text, with a space after each comma. */
export const authorFormatting = (author?: string | string[] | null): string =>
  (typeof author === 'string' ? author.split(',') : (author ?? [])).join(', ').replace(/\s{2,}/g, ' ')
