import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { IndexEntry } from './assembleText'
import { publishLibrary } from './publishLibrary'
import type { FileMap } from './writePublication'

const silent = 'half-a-map'
const narrated = 'a-letter-by-snail'
let folder: string
let works: string
let target: string

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'sample-works-'))
  works = join(folder, 'works')
  target = join(folder, 'publications')
  for (const name of [silent, narrated]) {
    await cp(resolve(import.meta.dirname, '..', name), join(works, name), { recursive: true })
  }
  await publishLibrary(target, works)
})
afterEach(() => rm(folder, { recursive: true }))

const readMap = async (name: string): Promise<FileMap> =>
  JSON.parse(await readFile(join(target, name, 'publication.json'), 'utf8')) as FileMap

async function edit(path: string, change: (text: string) => string): Promise<void> {
  await writeFile(join(works, path), change(await readFile(join(works, path), 'utf8')))
}

test('only a changed work is published again, with a later date and the old ids of its other paragraphs', async () => {
  const before = await readMap(silent)
  const blockIds = async ({ map }: FileMap): Promise<string[]> => {
    const index = await readFile(join(target, silent, map['index.json'] ?? ''), 'utf8')
    return Object.values(JSON.parse(index) as Record<string, IndexEntry>).map(({ blockId }) => blockId)
  }
  const idsBefore = await blockIds(before)
  expect(await publishLibrary(target, works)).toEqual([])

  await edit(`${silent}/text.md`, (text) => text.replace('\n\n', '\n\nAn added paragraph.\n\n'))
  expect(await publishLibrary(target, works)).toEqual([silent])

  const after = await readMap(silent)
  expect(after.version).not.toBe(before.version)
  expect(Date.parse(after.date)).toBeGreaterThan(Date.parse(before.date))
  const idsAfter = await blockIds(after)
  expect([idsAfter[0], ...idsAfter.slice(2)]).toEqual(idsBefore)
})

test.each([
  [
    'a word without its time',
    `${narrated}/text.md`,
    (text: string) => `${text.trimEnd()} Surplus.\n`,
    /words and .* word times/,
  ],
  [
    'a missing picture',
    `${narrated}/text.md`,
    (text: string) => `${text}\n![A fox](fox)\n`,
    /the picture "fox" is missing/,
  ],
])('%s stops the program and leaves the publication as it was', async (_, path, change, problem) => {
  const before = await readMap(narrated)
  await edit(path, change)
  const failure = publishLibrary(target, works)
  await expect(failure).rejects.toThrow(problem)
  await expect(failure).rejects.toThrow(/^a-letter-by-snail, block \d+: /)
  expect(await readMap(narrated)).toEqual(before)
})
