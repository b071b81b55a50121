import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { buildPublication } from './publishing/buildPublication'
import { toPlainText } from './publishing/markedText'
import { parseBlocks } from './publishing/parseBlocks'
import type { Publication } from './publishing/Publication'
import type { Block, Narration } from './publishing/Work'
import { createRandom } from './createRandom'
import { createToneAudio } from './createToneAudio'

export interface GeneratedBookOptions {
  /** The speed of the narration in words per minute. */
  pace?: number
  id?: string
  title?: string
  author?: string
  language?: string
  category?: string
  genres?: string[]
  /** The text of the book, in the format of `text.md`. Without it, the words are random. */
  text?: string
  /** Numbers of paragraphs that get another text and audio, as in a new version of the same book. */
  changedParagraphs?: number[]
}

const exampleFolder = join(import.meta.dirname, 'the-tall-chair')

/** Creates the narration of a paragraph, with words of equal length and a pause of 0.4 to 2 s at the end. */
function createNarration(text: string, pace: number, random: () => number): Narration {
  const wordDuration = 60_000 / pace
  const words = text.split(' ').map((_, index): [number, number] => {
    const start = 100 + index * wordDuration
    return [Math.round(start), Math.round(start + wordDuration * 0.9)]
  })
  return {
    words,
    pauseSeconds: Math.round((0.4 + random() * 1.6) * 10) / 10,
    audio: () => createToneAudio(words),
  }
}

/**
 * Creates a narrated book of any length for tests. Its words and the lengths of its paragraphs are chosen at random
 * from the sample novella. The same seed returns the same book.
 */
export async function generateBook(
  words: number,
  chapters: number,
  seed: number,
  {
    pace = 140,
    id = `generated-${words}-${chapters}-${seed}`,
    text: sourceText = '',
    changedParagraphs = [],
    ...options
  }: GeneratedBookOptions = {},
): Promise<Publication> {
  const random = createRandom(seed)
  const pickRandom = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)] as T
  const paragraphs = parseBlocks(await readFile(join(exampleFolder, 'text.md'), 'utf8'))
    .filter(({ kind }) => kind === 'paragraph')
    .map(({ text }) => toPlainText(text).split(/\s+/))
  const vocabulary = paragraphs.flat()

  const blocks: Block[] = sourceText ? parseBlocks(sourceText) : []
  let wordsCount = 0
  for (let chapter = 0; chapter < chapters; chapter += 1) {
    blocks.push({ kind: 'chapter', text: `Chapter ${chapter + 1}`, notes: [] })
    wordsCount += 2
    while (wordsCount < (words * (chapter + 1)) / chapters) {
      const remainingWords = Math.round((words * (chapter + 1)) / chapters) - wordsCount
      const length = Math.max(1, Math.min(pickRandom(paragraphs).length, remainingWords))
      const text = Array.from({ length }, () => pickRandom(vocabulary)).join(' ')
      blocks.push({ kind: 'paragraph', text, notes: [] })
      wordsCount += length
    }
  }
  for (const number of changedParagraphs) {
    const block = blocks[number - 1]
    if (block) block.text = `New version: ${block.text}`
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
  const narration = new Map(blocks.map(({ text }, index) => [index + 1, createNarration(text, pace, random)]))
  const cover = await readFile(join(exampleFolder, 'cover.png'))
  return buildPublication(id, { info, blocks, cover, images: new Map(), narration })
}
