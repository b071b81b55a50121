import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { IndexEntry } from './assembleText'
import { publishLibrary } from './publishLibrary'
import type { FileMap } from './writePublication'

const workWithoutAudio = 'half-a-map'
const narratedWork = 'a-letter-by-snail'
let folder: string
let works: string
let target: string

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'sample-works-'))
  works = join(folder, 'works')
  target = join(folder, 'publications')
  for (const name of [workWithoutAudio, narratedWork]) {
    await cp(resolve(import.meta.dirname, '..', name), join(works, name), { recursive: true })
  }
  await publishLibrary(target, works)
})
afterEach(() => rm(folder, { recursive: true }))

const readMap = async (name: string): Promise<FileMap> =>
  JSON.parse(await readFile(join(target, name, 'publication.json'), 'utf8')) as FileMap

async function editFile(path: string, change: (text: string) => string): Promise<void> {
  await writeFile(join(works, path), change(await readFile(join(works, path), 'utf8')))
}

test('only a changed work is published again, with a later date and the same ids for old paragraphs, even corrected ones', async () => {
  const before = await readMap(workWithoutAudio)
  const readBlockIds = async ({ map }: FileMap): Promise<string[]> => {
    const index = await readFile(join(target, workWithoutAudio, map['index.json'] ?? ''), 'utf8')
    return Object.values(JSON.parse(index) as Record<string, IndexEntry>).map(({ blockId }) => blockId)
  }
  const idsBefore = await readBlockIds(before)
  expect(await publishLibrary(target, works)).toEqual([])

  for (const [oldText, newText] of [
    ['kitchen scissors', 'garden scissors'],
    ['\n\n', '\n\nAn added paragraph.\n\n'],
  ] as const) {
    await editFile(`${workWithoutAudio}/text.md`, (text) => text.replace(oldText, newText))
    expect(await publishLibrary(target, works)).toEqual([workWithoutAudio])
  }

  const after = await readMap(workWithoutAudio)
  expect(after.version).not.toBe(before.version)
  expect(Date.parse(after.date)).toBeGreaterThan(Date.parse(before.date))
  const idsAfter = await readBlockIds(after)
  expect([idsAfter[0], ...idsAfter.slice(2)]).toEqual(idsBefore)
})

test.each([
  [
    'a word without a word time',
    `${narratedWork}/text.md`,
    (text: string) => `${text.trimEnd()} Surplus.\n`,
    /words and .* word times/,
  ],
  [
    'a missing image',
    `${narratedWork}/text.md`,
    (text: string) => `${text}\n![A fox](fox)\n`,
    /the image "fox" is missing/,
  ],
])(
  '%s makes publishing fail and leaves the old publication unchanged',
  async (_title, path, change, problem) => {
    const before = await readMap(narratedWork)
    await editFile(path, change)
    const failure = publishLibrary(target, works)
    await expect(failure).rejects.toThrow(problem)
    await expect(failure).rejects.toThrow(/^a-letter-by-snail, block \d+: /)
    expect(await readMap(narratedWork)).toEqual(before)
  },
)

test.each([['text.md'], ['cover.png'], ['narration/words.json']])(
  'if the file "%s" is missing, publishing fails with a message that names it',
  async (path) => {
    await rm(join(works, narratedWork, path))
    await expect(publishLibrary(target, works)).rejects.toThrow(
      `${narratedWork}: the file "${path}" is missing.`,
    )
  },
)
