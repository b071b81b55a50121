import type { OffsetPair } from '@/reader/text/stableOffsets'

/** The number of bytes for one word: three 16-bit and two 32-bit numbers. */
const frameSize = 14

/**
 * Encodes the word times of a paragraph. Each word has the paragraph's number, the word's start and end in the text, and
 * its start and end in the audio file in ms.
 */
export function encodeWordTimes(paragraph: number, offsets: OffsetPair[], times: [number, number][]): Buffer {
  const frames = Buffer.alloc(offsets.length * frameSize)
  offsets.forEach(([start, end], index) => {
    const [startTime = 0, endTime = 0] = times[index] ?? []
    const at = index * frameSize
    frames.writeInt16BE(paragraph, at)
    frames.writeInt16BE(start, at + 2)
    frames.writeInt16BE(end, at + 4)
    frames.writeInt32BE(startTime, at + 6)
    frames.writeInt32BE(endTime, at + 10)
  })
  return frames
}
