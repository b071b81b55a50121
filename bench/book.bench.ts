import { spawnSync } from 'node:child_process'
import { expect, test } from 'vitest'
import type { measureBook } from './book/measureBook'
import { report } from './support/report'
import { usePage } from './support/usePage'

const measuring = '/bench/book/measureBook.ts'
const ATTEMPTS = 3

type Figures = Awaited<ReturnType<typeof measureBook>>

const openPage = usePage(measuring)

const measure = async (): Promise<Figures> =>
  (await openPage()).evaluate(`import('${measuring}').then((module) => module.measureBook())`)

test('a book of 100,000 words', async () => {
  const attempts: Figures[] = []
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) attempts.push(await measure())
  const [{ paragraphs, requests, share, wordTimes }] = attempts as [Figures]
  const best = (name: 'parsingRatio' | 'openingRatio' | 'lookUpRatio') =>
    Math.min(...attempts.map((figures) => figures[name]))
  console.log(`${paragraphs} paragraphs read, ${(wordTimes / 1e6).toFixed(1)} MB of word times`)
  report([
    ['Word times parsed, against JSON.parse', best('parsingRatio'), 2],
    ['Opening at the 30th chapter: requests', requests.length, 3],
    ['Share of the text that is read', share, 0.08],
    ['Time for a paragraph, against the 1st chapter', best('openingRatio'), 1.5],
    ['10,000 words found by their time, against a short story', best('lookUpRatio'), 1.5],
  ])
})

test('positions in new generated paragraphs', () => {
  const seed = String(Math.floor(Math.random() * 2 ** 31))
  const { status, stdout } = spawnSync(
    process.execPath,
    ['node_modules/vitest/vitest.mjs', 'run', '--project', 'browser', 'src/reader/text'],
    { encoding: 'utf8', env: { ...process.env, VITE_CASES_SEED: seed } },
  )
  expect(status, `Seed ${seed}\n${stdout}`).toBe(0)
})
