import { markRaw } from 'vue'
import type { ContentIndexFile } from '@/assets/PublicationFiles'
import type { BookState } from '@/reader/publication/book/BookState'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { createLookup } from '@/reader/publication/createLookup'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'

/** The paragraphs of a book in both forms, cut to those of a preview: its last paragraph is not shown. */
export function buildContentIndex(
  file: ContentIndexFile,
  paraRange?: ParagraphRange | null,
): Pick<BookState, 'content' | 'contentIndex' | 'hasRtlText'> {
  const entries = Object.values(file)
  const indexOf = (paraId?: string) => entries.find(({ id }) => id === paraId)?.index
  const kept = entries.slice(indexOf(paraRange?.start) ?? 0, indexOf(paraRange?.end) ?? entries.length)
  const isCut = kept.length < entries.length
  const content = isCut ? kept.map((entry, index) => ({ ...entry, index })) : kept
  const contentIndex: Record<string, ContentIndexEntry> = isCut
    ? createLookup(content.map((entry) => [entry.id, entry]))
    : // To copy thousands of paragraphs would hold up the first text.
      Object.setPrototypeOf(file, null)
  return { content, contentIndex: markRaw(contentIndex), hasRtlText: false }
}
