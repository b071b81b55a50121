/**
 * Creates a title for the page of an author, genre or collection that was not found: "town-life" becomes "Town Life".
 */
export const createNameFromSlug = (slug: string): string =>
  slug.replace(/-+/g, ' ').replace(/(^|\s)\p{L}/gu, (start) => start.toUpperCase())
