import type { ByteRange } from '@/assets/PublicationFiles'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'

/**
 * Returns the paragraphs whose text is not loaded. Consecutive ones are in the same group, so that their text can be
 * read as one range of bytes.
 */
export function groupUnloadedParagraphs(items: ContentIndexEntry[]): ContentIndexEntry[][] {
  const groups: ContentIndexEntry[][] = [[]]
  for (const item of items) {
    if (item.hasContent) groups.push([])
    else groups.at(-1)?.push(item)
  }
  return groups.filter((group) => group.length > 0)
}

/**
 * Returns the range of bytes that contains these consecutive parts of a file. `offset` is the length of a part in
 * bytes.
 */
export function getByteRange(parts: { start: number; offset: number }[]): ByteRange {
  const start = parts[0]?.start ?? 0
  return { start, end: parts.reduce((end, { offset }) => end + offset, start) }
}
