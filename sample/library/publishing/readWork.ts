import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { plainText } from './markedText'
import { parseBlocks } from './parseBlocks'
import { SourceError } from './SourceError'
import type { Block, Narration, Picture, Work, WorkInfo } from './Work'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'

/** The largest value of the fields for paragraphs and offsets in the word times. */
const maxField = 32_767

interface WordTimes {
  words: [number, number][]
  pause: number
}

const readJson = async <T>(path: string): Promise<T> => JSON.parse(await readFile(path, 'utf8')) as T

async function readPictures(folder: string, name: string, blocks: Block[]): Promise<Map<string, Picture>> {
  const pictures = new Map<string, Picture>()
  for (const [index, { picture }] of blocks.entries()) {
    if (picture === undefined) continue
    const path = join(folder, 'pictures', `${picture}.png`)
    if (!existsSync(path)) throw new SourceError(name, `the picture "${picture}" is missing.`, index + 1)
    const png = await readFile(path)
    const { width, height } = await sharp(png).metadata()
    // Drawn at twice the size at which it is shown.
    pictures.set(picture, { png, width: width / 2, height: height / 2 })
  }
  return pictures
}

async function readNarration(folder: string, name: string, blocks: Block[]): Promise<Map<number, Narration>> {
  const times = await readJson<Record<string, WordTimes>>(join(folder, 'narration', 'words.json'))
  const narration = new Map<number, Narration>()
  for (const [key, { words, pause }] of Object.entries(times)) {
    const number = Number(key)
    const block = blocks[number - 1]
    const offsets = !block || block.kind === 'picture' ? [] : collectWordsStableOffsets(plainText(block.text))
    if (offsets.length !== words.length) {
      throw new SourceError(name, `it has ${offsets.length} words and ${words.length} word times.`, number)
    }
    if (number > maxField || (offsets.at(-1)?.[1] ?? 0) > maxField) {
      throw new SourceError(name, 'it lies or reaches too far for its word times.', number)
    }
    const sound = join(folder, 'narration', `${number}.m4a`)
    if (!existsSync(sound)) throw new SourceError(name, 'its recording is missing.', number)
    narration.set(number, { words, pause, sound: await readFile(sound) })
  }
  return narration
}

/** A work as its files give it. Files that do not fit together are an error that names the block. */
export async function readWork(folder: string, name: string): Promise<Work> {
  const info = await readJson<WorkInfo>(join(folder, 'book.json'))
  const text = await readFile(join(folder, 'text.md'), 'utf8')
  const blocks = parseBlocks(text, info.category)
  return {
    info,
    blocks,
    cover: await readFile(join(folder, 'cover.png')),
    pictures: await readPictures(folder, name, blocks),
    narration: info.audio ? await readNarration(folder, name, blocks) : new Map(),
  }
}
