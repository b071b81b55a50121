/** Creates a title for a page whose name is not known: "town-life" becomes "Town Life". */
export const createNameFromSlug = (slug: string): string =>
  slug.replace(/-+/g, ' ').replace(/(^|\s)\p{L}/gu, (start) => start.toUpperCase())
