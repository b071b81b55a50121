/** "town-life" as a title, where nobody has written the name: "Town Life". */
export const createNameFromSlug = (slug: string): string =>
  slug.replace(/-+/g, ' ').replace(/(^|\s)\p{L}/gu, (start) => start.toUpperCase())
