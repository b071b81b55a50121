import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { buildPublication } from './publishing/buildPublication'
import { plainText } from './publishing/markedText'
import { parseBlocks } from './publishing/parseBlocks'
import type { Publication } from './publishing/Publication'
import type { Block, Narration } from './publishing/Work'
import { randomNumbers } from './randomNumbers'
import { toneSound } from './toneSound'

export interface GeneratedBook {
  /** Words a minute of its narration. */
  pace?: number
  id?: string
  title?: string
  author?: string
  language?: string
  category?: string
  genres?: string[]
  /** In place of generated words: paragraphs with an empty line between them. */
  text?: string
  /** Paragraphs, by their number, with other words and another sound than the book has without them. */
  changed?: number[]
}

const model = join(import.meta.dirname, 'the-tall-chair')

/** Words spoken at one pace, with a pause of 0.4 to 2 s after them. */
function speak(text: string, pace: number, random: () => number): Narration {
  const length = 60_000 / pace
  const words = text.split(' ').map((_, index): [number, number] => {
    const start = 100 + index * length
    return [Math.round(start), Math.round(start + length * 0.9)]
  })
  return { words, pause: Math.round((0.4 + random() * 1.6) * 10) / 10, sound: () => toneSound(words) }
}

/** A narrated publication of any length, from the words of the sample novella and with paragraphs as long as its. */
export async function generateBook(
  words: number,
  chapters: number,
  seed: number,
  {
    pace = 140,
    id = `generated-${words}-${chapters}-${seed}`,
    text: given = '',
    changed = [],
    ...options
  }: GeneratedBook = {},
): Promise<Publication> {
  const random = randomNumbers(seed)
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)] as T
  const paragraphs = parseBlocks(await readFile(join(model, 'text.md'), 'utf8'))
    .filter(({ kind }) => kind === 'paragraph')
    .map(({ text }) => plainText(text).split(/\s+/))
  const vocabulary = paragraphs.flat()

  const blocks: Block[] = given ? parseBlocks(given) : []
  let written = 0
  for (let chapter = 0; chapter < chapters; chapter += 1) {
    blocks.push({ kind: 'chapter', text: `Chapter ${chapter + 1}`, notes: [] })
    written += 2
    while (written < (words * (chapter + 1)) / chapters) {
      const left = Math.round((words * (chapter + 1)) / chapters) - written
      const length = Math.max(1, Math.min(pick(paragraphs).length, left))
      const text = Array.from({ length }, () => pick(vocabulary)).join(' ')
      blocks.push({ kind: 'paragraph', text, notes: [] })
      written += length
    }
  }
  for (const number of changed) {
    const block = blocks[number - 1]
    if (block) block.text = `Printed anew: ${block.text}`
  }
  const info = {
    slug: id,
    title: options.title ?? `A Book of ${words} Words`,
    authors: [{ name: options.author ?? 'Nobody' }],
    language: options.language ?? 'en',
    category: options.category ?? 'Novels',
    genres: options.genres ?? [],
    difficulty: 4,
    description: 'Words without a story.',
    shortDescription: 'Words without a story.',
    year: 2025,
    audio: true,
  }
  const narration = new Map(blocks.map(({ text }, index) => [index + 1, speak(text, pace, random)]))
  const cover = await readFile(join(model, 'cover.png'))
  return buildPublication(id, { info, blocks, cover, pictures: new Map(), narration })
}
