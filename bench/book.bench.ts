/*
 * Checks that a long book opens and is searched at about the cost of a small text, and runs the
 * tests of text positions with a random seed. The measurements run inside a browser page, and this
 * side repeats them and compares the figures with their limits.
 */
import { spawnSync } from 'node:child_process'
import { expect, test } from 'vitest'
import type { measureBook } from './book/measureBook'
import { checkLimits } from './support/checkLimits'
import { usePage } from './support/usePage'

const modulePath = '/bench/book/measureBook.ts'
const ATTEMPTS = 3

type Figures = Awaited<ReturnType<typeof measureBook>>

const openPage = usePage(modulePath)

/**
 * The string is evaluated in the browser, so the module is imported there and its figures must be
 * serializable.
 */
const runMeasurement = async (): Promise<Figures> =>
  (await openPage()).evaluate(`import('${modulePath}').then((module) => module.measureBook())`)

test('a book of 100,000 words opens with few requests and little text, and its words are found as fast as those of a short story', async () => {
  const attempts: Figures[] = []
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) attempts.push(await runMeasurement())
  // Counts and sizes are taken from the first attempt. The ratios depend on timing, so the lowest
  // of the three attempts is used for them.
  const [{ paragraphs, requests, loadedShare, wordTimesSize }] = attempts as [Figures]
  const getLowestFigure = (name: 'parsingRatio' | 'openingRatio' | 'lookUpRatio') =>
    Math.min(...attempts.map((figures) => figures[name]))
  console.log(`${paragraphs} paragraphs loaded, ${(wordTimesSize / 1e6).toFixed(1)} MB of word times`)
  checkLimits([
    ['Time to parse the word times, relative to JSON.parse', getLowestFigure('parsingRatio'), 2],
    ['Requests to open the 30th chapter', requests.length, 3],
    ['Share of the text that is loaded', loadedShare, 0.08],
    [
      'Time to load a paragraph of the 30th chapter, relative to the 1st',
      getLowestFigure('openingRatio'),
      1.5,
    ],
    [
      'Time to find 10,000 words by their time, relative to a short story',
      getLowestFigure('lookUpRatio'),
      1.5,
    ],
  ])
})

test('the tests of text positions also pass with new random paragraphs', () => {
  // The seed appears in the failure message, so a failed run can be repeated with the same
  // VITE_CASES_SEED.
  const seed = String(Math.floor(Math.random() * 2 ** 31))
  const { status, stdout } = spawnSync(
    process.execPath,
    ['node_modules/vitest/vitest.mjs', 'run', '--project', 'browser', 'src/reader/text'],
    { encoding: 'utf8', env: { ...process.env, VITE_CASES_SEED: seed } },
  )
  expect(status, `Seed ${seed}\n${stdout}`).toBe(0)
})
