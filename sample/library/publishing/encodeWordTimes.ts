import type { OffsetPair } from '@/reader/text/stableOffsets'

/**
 * The size in bytes of an entry in "alignment.dat". It describes one word: the number of its paragraph, its start and
 * end in the text (16 bits each), and its start and end in the audio (32 bits each, in ms).
 */
export const wordEntrySize = 14

/** Encodes the word times of a paragraph, with one entry for each word. */
export function encodeWordTimes(paragraph: number, offsets: OffsetPair[], times: [number, number][]): Buffer {
  const entries = Buffer.alloc(offsets.length * wordEntrySize)
  offsets.forEach(([start, end], index) => {
    const [startTime = 0, endTime = 0] = times[index] ?? []
    const position = index * wordEntrySize
    entries.writeInt16BE(paragraph, position)
    entries.writeInt16BE(start, position + 2)
    entries.writeInt16BE(end, position + 4)
    entries.writeInt32BE(startTime, position + 6)
    entries.writeInt32BE(endTime, position + 10)
  })
  return entries
}
