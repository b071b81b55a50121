const sampleRate = 8000
/** In seconds. */
const toneLength = 0.04
/** The size of a WAV header in bytes. */
const headerSize = 44

/**
 * Creates a WAV file with a short tone at the start of each word, so that you can hear whether the words are
 * highlighted at the right time. Word times are in ms.
 */
export function createToneAudio(words: [start: number, end: number][]): Buffer {
  const size = Math.ceil((((words.at(-1)?.[1] ?? 0) + 100) / 1000) * sampleRate)
  // The format is PCM with one channel and 8 bits for each sample. In silence, all samples are 128.
  const audio = Buffer.alloc(headerSize + size, 128)
  audio.write('RIFF', 0, 'latin1')
  audio.writeUInt32LE(headerSize - 8 + size, 4)
  audio.write('WAVEfmt ', 8, 'latin1')
  audio.writeUInt32LE(16, 16)
  audio.writeUInt16LE(1, 20)
  audio.writeUInt16LE(1, 22)
  audio.writeUInt32LE(sampleRate, 24)
  audio.writeUInt32LE(sampleRate, 28)
  audio.writeUInt16LE(1, 32)
  audio.writeUInt16LE(8, 34)
  audio.write('data', 36, 'latin1')
  audio.writeUInt32LE(size, 40)
  for (const [start] of words) {
    const firstSample = headerSize + Math.round((start / 1000) * sampleRate)
    for (let sample = 0; sample < toneLength * sampleRate; sample += 1) {
      audio[firstSample + sample] = 128 + Math.round(40 * Math.sin((2 * Math.PI * 880 * sample) / sampleRate))
    }
  }
  return audio
}
