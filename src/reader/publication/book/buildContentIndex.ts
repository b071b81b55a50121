import { markRaw } from 'vue'
import type { ContentIndexFile } from '@/assets/PublicationFiles'
import type { BookState } from '@/reader/publication/book/BookState'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'
import { createLookup } from '@/reader/publication/createLookup'
import type { ParagraphRange } from '@/reader/publication/ParagraphRange'

/** Returns the paragraphs of a book as a list and by id. `paraRange` limits them to those of a preview. */
export function buildContentIndex(
  file: ContentIndexFile,
  paraRange?: ParagraphRange | null,
): Pick<BookState, 'content' | 'contentIndex' | 'hasRtlText'> {
  const entries = Object.values(file)
  const findIndex = (paraId?: string) => entries.find(({ id }) => id === paraId)?.index
  const shown = entries.slice(findIndex(paraRange?.start) ?? 0, findIndex(paraRange?.end) ?? entries.length)
  const isPart = shown.length < entries.length
  const content = isPart ? shown.map((entry, index) => ({ ...entry, index })) : shown
  // For a whole book, the parsed file itself becomes the index. Copying thousands of entries would delay the text.
  const contentIndex: Record<string, ContentIndexEntry> = isPart
    ? createLookup(content.map((entry) => [entry.id, entry]))
    : Object.setPrototypeOf(file, null)
  return { content, contentIndex: markRaw(contentIndex), hasRtlText: false }
}
