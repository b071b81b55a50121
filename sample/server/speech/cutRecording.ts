const samplesPerFrame = 1024
/** The sample rates of AAC. A frame header contains the index of the rate in this list. */
const sampleRates = [
  96_000, 88_200, 64_000, 48_000, 44_100, 32_000, 24_000, 22_050, 16_000, 12_000, 11_025, 8000, 7350,
]

/** Returns the content of an MP4 box. The path contains the names of the boxes around it, from the outside in. */
function readBox(file: Buffer, [name, ...innerPath]: string[]): Buffer {
  for (let start = 0; start + 8 <= file.length; start += Math.max(file.readUInt32BE(start), 8)) {
    if (file.toString('latin1', start + 4, start + 8) !== name) continue
    const content = file.subarray(start + 8, start + file.readUInt32BE(start))
    return innerPath.length ? readBox(content, innerPath) : content
  }
  throw new Error(`Invalid MP4 recording: no "${name}" box`)
}

/** Creates the ADTS header of an AAC frame. Players need it if the frame is not inside an MP4 file. */
function createFrameHeader(sampleRate: number, frameSize: number): Buffer {
  const size = frameSize + 7
  const rateIndex = sampleRates.indexOf(sampleRate)
  return Buffer.from([
    // The start of each header: MPEG-4, without a checksum.
    0xff,
    0xf1,
    // The profile (1 is AAC-LC), the sample rate, and the number of channels (1).
    (1 << 6) | (rateIndex << 2),
    // The size has 13 bits, in three bytes.
    (1 << 6) | (size >> 11),
    (size >> 3) & 0xff,
    // The other bits say that the bit rate is variable, and that one frame follows.
    ((size & 7) << 5) | 0x1f,
    0xfc,
  ])
}

/**
 * Returns a part of a recording as AAC audio, without encoding it again. The recording must be an MP4 file like those
 * of the sample library: with one channel of AAC, whose frames follow each other without gaps.
 */
export function cutRecording(recording: Buffer, startMs: number, endMs: number): Buffer {
  const media = readBox(recording, ['moov', 'trak', 'mdia'])
  const sampleRate = readBox(media, ['mdhd']).readUInt32BE(12)
  const sampleTable = readBox(media, ['minf', 'stbl'])
  const frameSizes = readBox(sampleTable, ['stsz'])
  const frameCount = frameSizes.readUInt32BE(8)
  let offset = readBox(sampleTable, ['stco']).readUInt32BE(8)
  // The first frame contains no audio. It only prepares the decoder.
  const getFrameNumber = (timeMs: number): number => (timeMs * sampleRate) / 1000 / samplesPerFrame + 1
  const [first, end] = [Math.floor(getFrameNumber(startMs)), Math.ceil(getFrameNumber(endMs))]
  const frames: Buffer[] = []
  for (let frame = 0; frame < Math.min(end, frameCount); frame += 1) {
    const size = frameSizes.readUInt32BE(12 + 4 * frame)
    if (frame >= first) {
      frames.push(createFrameHeader(sampleRate, size), recording.subarray(offset, offset + size))
    }
    offset += size
  }
  return Buffer.concat(frames)
}
