import type { TocEntry } from '@/assets/BookMetaFile'
import type { SafeMarkup } from '@/core/SafeMarkup'
import { toTitleMarkup } from '@/reader/publication/toTitleMarkup'

export interface ContentListItem {
  /** Index of the entry in the table of contents, which also contains entries without a title. */
  index: number
  text: SafeMarkup
  indentationClass: string
  itemNumber: string
  dir: 'ltr' | 'rtl' | 'auto'
  isReadChapter: boolean
}

/** Some books have titles in the field `title` instead of `text`. */
interface Entry extends Omit<TocEntry, 'text'> {
  text?: string
  title?: string
}

interface EntryInfo {
  getDirection: (id: string) => ContentListItem['dir']
  isRead: (id: string) => boolean
  isCompilation: boolean
}

/** CSS classes by the level of the entry. Levels begin with 1, and only the deeper ones are indented. */
const indentationClasses = ['', '', 'indentation-second', 'indentation-third', 'indentation-fourth']

/** Creates the rows of the table of contents. Entries without a title are left out. */
export function createContentListItems(entries: Entry[], info: EntryInfo): ContentListItem[] {
  return entries.flatMap(({ id, text, title, indentation = 1, itemNumber = '' }, index) => {
    const shownTitle = text || title
    if (!shownTitle) return []
    return {
      index,
      text: toTitleMarkup(shownTitle, info.isCompilation),
      indentationClass: indentationClasses[indentation] ?? '',
      itemNumber,
      dir: info.getDirection(id),
      isReadChapter: !info.isCompilation && info.isRead(id),
    }
  })
}
