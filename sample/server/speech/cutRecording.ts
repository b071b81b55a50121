const samplesPerFrame = 1024
const rates = [
  96_000, 88_200, 64_000, 48_000, 44_100, 32_000, 24_000, 22_050, 16_000, 12_000, 11_025, 8000, 7350,
]

/** The content of a box, found by the way that leads to it. */
function readBox(file: Buffer, [name, ...inner]: string[]): Buffer {
  for (let at = 0; at + 8 <= file.length; at += Math.max(file.readUInt32BE(at), 8)) {
    if (file.toString('latin1', at + 4, at + 8) !== name) continue
    const content = file.subarray(at + 8, at + file.readUInt32BE(at))
    return inner.length ? readBox(content, inner) : content
  }
  throw new Error(`The recording has no "${name}"`)
}

/** By which a player knows a frame that stands in no file. */
function frameHeader(rate: number, frameSize: number): Buffer {
  const size = frameSize + 7
  const rateIndex = rates.indexOf(rate)
  return Buffer.from([
    0xff,
    0xf1,
    (1 << 6) | (rateIndex << 2),
    (1 << 6) | (size >> 11),
    (size >> 3) & 0xff,
    ((size & 7) << 5) | 0x1f,
    0xfc,
  ])
}

/** A part of a recording of ours: AAC with one voice, whose frames lie one behind the other. Times are in ms. */
export function cutRecording(recording: Buffer, start: number, end: number): Buffer {
  const media = readBox(recording, ['moov', 'trak', 'mdia'])
  const rate = readBox(media, ['mdhd']).readUInt32BE(12)
  const table = readBox(media, ['minf', 'stbl'])
  const sizes = readBox(table, ['stsz'])
  let offset = readBox(table, ['stco']).readUInt32BE(8)
  // The first frame only fills the decoder.
  const frameAt = (time: number): number => (time * rate) / 1000 / samplesPerFrame + 1
  const [first, last] = [Math.floor(frameAt(start)), Math.ceil(frameAt(end))]
  const frames: Buffer[] = []
  for (let frame = 0; frame < Math.min(last, sizes.readUInt32BE(8)); frame += 1) {
    const size = sizes.readUInt32BE(12 + 4 * frame)
    if (frame >= first) frames.push(frameHeader(rate, size), recording.subarray(offset, offset + size))
    offset += size
  }
  return Buffer.concat(frames)
}
