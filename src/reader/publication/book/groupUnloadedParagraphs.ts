import type { ByteRange } from '@/assets/PublicationFiles'
import type { ContentIndexEntry } from '@/reader/publication/ContentIndexEntry'

/** The neighbours that still lack text, run by run: each is read at once. */
export function groupUnloadedParagraphs(items: ContentIndexEntry[]): ContentIndexEntry[][] {
  const runs: ContentIndexEntry[][] = [[]]
  for (const item of items) {
    if (item.hasContent) runs.push([])
    else runs.at(-1)?.push(item)
  }
  return runs.filter((run) => run.length > 0)
}

/** The bytes of neighbouring parts of a file. */
export function getByteRange(parts: { start: number; offset: number }[]): ByteRange {
  const start = parts[0]?.start ?? 0
  return { start, end: parts.reduce((end, { offset }) => end + offset, start) }
}
