import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { toPlainText } from './markedText'
import { parseBlocks } from './parseBlocks'
import { SourceError } from './SourceError'
import type { Block, Narration, BookImage, Work, WorkInfo } from './Work'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'

/** The largest paragraph number and text offset that the file with the word times can store. */
const MAX_FIELD_VALUE = 32_767

interface WordTimes {
  words: [number, number][]
  pause: number
}

/** Reads a file of a work. `path` is relative to the folder of the work. Throws a `SourceError` if it is missing. */
async function readRequiredFile(folder: string, name: string, path: string): Promise<Buffer> {
  const file = join(folder, path)
  if (!existsSync(file)) throw new SourceError(name, `the file "${path}" is missing.`)
  return readFile(file)
}

async function readImages(folder: string, name: string, blocks: Block[]): Promise<Map<string, BookImage>> {
  const images = new Map<string, BookImage>()
  for (const [index, { imageName }] of blocks.entries()) {
    if (imageName === undefined) continue
    const path = join(folder, 'pictures', `${imageName}.png`)
    if (!existsSync(path)) throw new SourceError(name, `the image "${imageName}" is missing.`, index + 1)
    const png = await readFile(path)
    const { width, height } = await sharp(png).metadata()
    // The PNG files have twice the displayed size.
    images.set(imageName, { png, width: width / 2, height: height / 2 })
  }
  return images
}

async function readNarration(folder: string, name: string, blocks: Block[]): Promise<Map<number, Narration>> {
  const json = await readRequiredFile(folder, name, 'narration/words.json')
  const times = JSON.parse(json.toString()) as Record<string, WordTimes>
  const narration = new Map<number, Narration>()
  for (const [key, { words, pause }] of Object.entries(times)) {
    const number = Number(key)
    const block = blocks[number - 1]
    const offsets = !block || block.kind === 'image' ? [] : collectWordsStableOffsets(toPlainText(block.text))
    if (offsets.length !== words.length) {
      throw new SourceError(name, `it has ${offsets.length} words and ${words.length} word times.`, number)
    }
    if (number > MAX_FIELD_VALUE || (offsets.at(-1)?.[1] ?? 0) > MAX_FIELD_VALUE) {
      throw new SourceError(
        name,
        `the block number and the length of the text can't be larger than ${MAX_FIELD_VALUE}.`,
        number,
      )
    }
    const audioPath = join(folder, 'narration', `${number}.m4a`)
    if (!existsSync(audioPath)) throw new SourceError(name, 'its recording is missing.', number)
    narration.set(number, { words, pauseSeconds: pause, audio: await readFile(audioPath) })
  }
  return narration
}

/** Reads the source files of a work. Throws a `SourceError` if one is missing, or if they contradict each other. */
export async function readWork(folder: string, name: string): Promise<Work> {
  const info = JSON.parse(await readFile(join(folder, 'book.json'), 'utf8')) as WorkInfo
  const text = await readRequiredFile(folder, name, 'text.md')
  const blocks = parseBlocks(text.toString(), info.category)
  return {
    info,
    blocks,
    cover: await readRequiredFile(folder, name, 'cover.png'),
    images: await readImages(folder, name, blocks),
    narration: info.audio ? await readNarration(folder, name, blocks) : new Map(),
  }
}
