interface ListItem {
  id: string
  slug?: string
}

/** The slugs of the books before and after a publication in a list. Empty if there is none. */
export interface BookItemPosition {
  prevBookSlug: string
  nextBookSlug: string
}

export function createBookItemPosition(items: ListItem[] = [], publicationId = ''): BookItemPosition {
  const index = items.findIndex(({ id }) => id === publicationId)
  const getSlug = (item?: ListItem): string => item?.slug || item?.id || ''
  return {
    prevBookSlug: index < 1 ? '' : getSlug(items[index - 1]),
    nextBookSlug: index < 0 ? '' : getSlug(items[index + 1]),
  }
}
