import type { OffsetPair } from '@/reader/text/stableOffsets'

const frameSize = 14

/** The spoken words of one paragraph: number, start and end in the text, start and end in its sound. */
export function wordFrames(paragraph: number, offsets: OffsetPair[], times: [number, number][]): Buffer {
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
