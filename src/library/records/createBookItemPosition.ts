interface ListItem {
  id: string
  slug?: string
}

/** The neighbours of a publication in an ordered list. */
export interface BookItemPosition {
  prevBookSlug: string
  nextBookSlug: string
}

export function createBookItemPosition(items: ListItem[] = [], publicationId = ''): BookItemPosition {
  const index = items.findIndex(({ id }) => id === publicationId)
  const slugOf = (item?: ListItem): string => item?.slug || item?.id || ''
  return {
    prevBookSlug: index < 1 ? '' : slugOf(items[index - 1]),
    nextBookSlug: index < 0 ? '' : slugOf(items[index + 1]),
  }
}
