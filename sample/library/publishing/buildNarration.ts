import type { PublicationFile } from './Publication'
import { storedFile } from './storedFile'
import type { Narration, Work } from './Work'
import { wordFrames } from './wordFrames'
import type { OffsetPair } from '@/reader/text/stableOffsets'

/** The sound files with the time of every word; none for a work that nobody reads aloud. */
export function buildNarration(narration: Work['narration'], offsets: OffsetPair[][]): PublicationFile[] {
  if (narration.size === 0) return []
  const sounds: PublicationFile[] = []
  const frames: Buffer[] = []
  const frameIndex: { id: string; offset: [start: number, length: number] }[] = []
  const pauses: Record<string, { pause: number }> = {}
  let start = 0
  for (const [number, { words, pause, sound }] of [...narration].sort(([a], [b]) => a - b)) {
    const id = `para_${number}`
    const paragraphFrames = wordFrames(number, offsets[number - 1] ?? [], words)
    frames.push(paragraphFrames)
    frameIndex.push({ id, offset: [start, paragraphFrames.length] })
    start += paragraphFrames.length
    pauses[id] = { pause }
    sounds.push(
      storedFile('audio', `${id}.m4a`, sound, Buffer.isBuffer(sound) ? sound : JSON.stringify([id, words])),
    )
  }
  return [
    ...sounds,
    storedFile('alignment', 'offsetMap.json', JSON.stringify(frameIndex)),
    storedFile('alignment', 'alignment.dat', Buffer.concat(frames)),
    storedFile('alignment', 'pauseAfter.json', JSON.stringify(pauses)),
  ]
}

/** Words a minute of the recording itself, rounded to ten. */
export function narrationPace(narration: Iterable<Narration>): number | undefined {
  let words = 0
  let time = 0
  for (const { words: times } of narration) {
    words += times.length
    time += (times.at(-1)?.[1] ?? 0) - (times[0]?.[0] ?? 0)
  }
  return time === 0 ? undefined : Math.round(words / (time / 60_000) / 10) * 10
}
