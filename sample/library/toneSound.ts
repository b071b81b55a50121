const sampleRate = 8000
const toneLength = 0.04
const headerSize = 44

/** A recording with a short tone at the start of each word, so that one can hear whether the text keeps step. */
export function toneSound(words: [start: number, end: number][]): Buffer {
  const size = Math.ceil((((words.at(-1)?.[1] ?? 0) + 100) / 1000) * sampleRate)
  const sound = Buffer.alloc(headerSize + size, 128)
  sound.write('RIFF', 0, 'latin1')
  sound.writeUInt32LE(headerSize - 8 + size, 4)
  sound.write('WAVEfmt ', 8, 'latin1')
  sound.writeUInt32LE(16, 16)
  sound.writeUInt16LE(1, 20)
  sound.writeUInt16LE(1, 22)
  sound.writeUInt32LE(sampleRate, 24)
  sound.writeUInt32LE(sampleRate, 28)
  sound.writeUInt16LE(1, 32)
  sound.writeUInt16LE(8, 34)
  sound.write('data', 36, 'latin1')
  sound.writeUInt32LE(size, 40)
  for (const [start] of words) {
    const from = headerSize + Math.round((start / 1000) * sampleRate)
    for (let sample = 0; sample < toneLength * sampleRate; sample += 1) {
      sound[from + sample] = 128 + Math.round(40 * Math.sin((2 * Math.PI * 880 * sample) / sampleRate))
    }
  }
  return sound
}
