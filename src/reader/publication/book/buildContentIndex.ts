import { markRaw } from 'vue'
import type { ContentIndexFile } from '@/assets/PublicationFiles'
import type { ParagraphRange } from '@/reader/opening/PublicationOpenParameters'
import type { BookState } from '@/reader/publication/book/BookState'
import { createLookup } from '@/reader/publication/createLookup'

/** The paragraphs of a book in both forms, cut to those of a preview: its last paragraph is not shown. */
export function buildContentIndex(
  file: ContentIndexFile,
  paraRange?: ParagraphRange | null,
): Pick<BookState, 'content' | 'contentIndex'> {
  const entries = Object.values(file)
  const indexOf = (paraId?: string) => entries.find(({ id }) => id === paraId)?.index
  const kept = entries.slice(indexOf(paraRange?.start) ?? 0, indexOf(paraRange?.end) ?? entries.length)
  const content = kept.length < entries.length ? kept.map((entry, index) => ({ ...entry, index })) : kept
  return { content, contentIndex: markRaw(createLookup(content.map((entry) => [entry.id, entry]))) }
}
