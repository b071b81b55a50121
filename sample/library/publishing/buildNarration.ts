import type { PublicationFile } from './Publication'
import { createStoredFile } from './createStoredFile'
import type { Narration, Work } from './Work'
import { encodeWordTimes } from './encodeWordTimes'
import type { OffsetPair } from '@/reader/text/stableOffsets'

/** Returns the audio files, the word times and the pauses of a work. Returns no files if the work isn't narrated. */
export function buildNarration(narration: Work['narration'], offsets: OffsetPair[][]): PublicationFile[] {
  if (narration.size === 0) return []
  const audioFiles: PublicationFile[] = []
  const wordTimes: Buffer[] = []
  const wordTimesIndex: { id: string; offset: [start: number, length: number] }[] = []
  const pauses: Record<string, { pause: number }> = {}
  let start = 0
  for (const [number, { words, pauseSeconds, audio }] of [...narration].sort(([a], [b]) => a - b)) {
    const id = `para_${number}`
    const paragraphWordTimes = encodeWordTimes(number, offsets[number - 1] ?? [], words)
    wordTimes.push(paragraphWordTimes)
    wordTimesIndex.push({ id, offset: [start, paragraphWordTimes.length] })
    start += paragraphWordTimes.length
    pauses[id] = { pause: pauseSeconds }
    audioFiles.push(
      createStoredFile(
        'audio',
        `${id}.m4a`,
        audio,
        Buffer.isBuffer(audio) ? audio : JSON.stringify([id, words]),
      ),
    )
  }
  return [
    ...audioFiles,
    createStoredFile('alignment', 'offsetMap.json', JSON.stringify(wordTimesIndex)),
    createStoredFile('alignment', 'alignment.dat', Buffer.concat(wordTimes)),
    createStoredFile('alignment', 'pauseAfter.json', JSON.stringify(pauses)),
  ]
}

/**
 * Returns how many words the narrator speaks in a minute, rounded to tens. Pauses after paragraphs don't count. Returns
 * undefined if there is no narration.
 */
export function getNarrationPace(narration: Iterable<Narration>): number | undefined {
  let words = 0
  let time = 0
  for (const { words: times } of narration) {
    words += times.length
    time += (times.at(-1)?.[1] ?? 0) - (times[0]?.[0] ?? 0)
  }
  return time === 0 ? undefined : Math.round(words / (time / 60_000) / 10) * 10
}
