import type { TocEntry } from '@/assets/BookMetaFile'
import { escapeText } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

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

/** The titles of a book are markup of its publisher, those of a compilation what somebody typed. */
export function createContentList(entries: Entry[], facts: EntryFacts): ContentListItem[] {
  const toMarkup = facts.isCompilation ? escapeText : sanitize
  return entries.flatMap(({ id, text, title, indentation = 1, itemNumber = '' }, index) => {
    const shown = text || title
    if (!shown) return []
    return {
      index,
      text: toMarkup(shown),
      indentationClass: indentationClasses[indentation] ?? '',
      itemNumber,
      dir: facts.getDirection(id),
      isReadChapter: !facts.isCompilation && facts.isRead(id),
    }
  })
}
