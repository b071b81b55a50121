import type { TocEntry } from '@/assets/BookMetaFile'
import { toTitleMarkup } from '@/reader/publication/toTitleMarkup'

export interface ContentListItem {
  /** The entry's place among all entries, those without a row included. */
  index: number
  /** Safe markup. */
  text: string
  indentationClass: string
  itemNumber: string
  dir: 'ltr' | 'rtl' | 'auto'
  isReadChapter: boolean
}

interface Entry extends Omit<TocEntry, 'text'> {
  text?: string
  title?: string
}

interface EntryFacts {
  getDirection: (id: string) => ContentListItem['dir']
  isRead: (id: string) => boolean
  isCompilation: boolean
}

const indentationClasses = ['', '', 'indentation-second', 'indentation-third', 'indentation-fourth']

export function createContentListItems(entries: Entry[], facts: EntryFacts): ContentListItem[] {
  return entries.flatMap(({ id, text, title, indentation = 1, itemNumber = '' }, index) => {
    const shown = text || title
    if (!shown) return []
    return {
      index,
      text: toTitleMarkup(shown, facts.isCompilation),
      indentationClass: indentationClasses[indentation] ?? '',
      itemNumber,
      dir: facts.getDirection(id),
      isReadChapter: !facts.isCompilation && facts.isRead(id),
    }
  })
}
