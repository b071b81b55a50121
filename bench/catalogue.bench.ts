/*
 * Checks how the library copes with large catalogues: how times grow with the number of records,
 * whether loaded records are reused, and whether loading blocks the page. The measuring modules
 * are imported inside a browser page, and their results come back as plain data. Timings are
 * repeated and judged by their best result, while counts of requests and replaced records must
 * match exactly.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { countTransformedRecords, compareCatalogueSizes } from './catalogue/compareCatalogueSizes'
import type { measureLibraryTasks } from './catalogue/measureLibraryTasks'
import { usePage } from './support/usePage'

const ROUNDS = 3
const STARTS = 5

const sizesModule = '/bench/catalogue/compareCatalogueSizes.ts'
const tasksModule = '/bench/catalogue/measureLibraryTasks.ts'

const openPage = usePage(sizesModule, tasksModule)

type Result<Function extends (...values: never[]) => unknown> = Awaited<ReturnType<Function>>

const callInPage = <Found>(page: Page, module: string, call: string): Promise<Found> =>
  page.evaluate(`import('${module}').then((module) => module.${call})`)

test('searching, sorting and filtering twice as many records takes at most about twice as long', async () => {
  const page = await openPage()
  const rounds: Result<typeof compareCatalogueSizes>[] = []
  for (let round = 0; round < ROUNDS; round += 1)
    rounds.push(await callInPage(page, sizesModule, 'compareCatalogueSizes()'))
  const failedNames = Object.keys(rounds[0] ?? {}).filter((name) => {
    // Index 0 is the time with the smaller catalogue and index 1 the time with the larger one.
    // Times of 20 and 44 ms give 2.2, which passes the limit of 2.5. A missing time becomes NaN.
    const ratios = rounds.map((times) => (times[name]?.[1] ?? NaN) / (times[name]?.[0] ?? NaN))
    // The number of look-ups stays the same, so their time should hardly grow.
    const limit = name.includes('look-ups') ? 1.7 : 2.5
    const ratio = Math.min(...ratios)
    const time = Math.min(...rounds.map((times) => times[name]?.[0] ?? NaN))
    console.log(
      `${name}: ${time.toFixed(1)} ms, and ${ratio.toFixed(2)} times as long for twice the records (at most ${limit})`,
    )
    // NaN counts as a failure, too.
    return !(ratio <= limit)
  })
  expect(failedNames).toEqual([])
})

test('opening a page of the library does not create its records or sort its lists again', async () => {
  const changed = await callInPage<Result<typeof countTransformedRecords>>(
    await openPage(),
    sizesModule,
    'countTransformedRecords()',
  )
  console.log(`transformToClientData: ${changed.records} records created, ${changed.lists} lists sorted`)
  expect(changed).toEqual({ records: 0, lists: 0 })
})

test('loading and filtering the catalogue does not block the page, and downloads the catalogue only once', async () => {
  const page = await openPage()
  const firstStart = await callInPage<Result<typeof measureLibraryTasks>>(
    page,
    tasksModule,
    'measureLibraryTasks(1)',
  )
  const laterStarts: Result<typeof measureLibraryTasks>[] = []
  for (let start = 0; start < STARTS; start += 1) {
    // A reload discards the state of the modules but keeps the browser's stored data, so this is a
    // start with a cached catalogue.
    await page.reload()
    // The seed continues where the previous call ended: `measureLibraryTasks(1)` publishes
    // catalogue 1 and then 2 as its update, so the next start uses seed 2 and finds that catalogue
    // in its cache.
    laterStarts.push(await callInPage(page, tasksModule, `measureLibraryTasks(${start + 2})`))
  }
  const requests = [firstStart.start, laterStarts[0]?.start, laterStarts[0]?.refresh].map(
    (figures) => figures?.requests,
  )
  console.log(
    `Requests for the catalogue at the first start, at the second one and for a refresh: ${requests.join(', ')}`,
  )
  const names = {
    start: 'initState with the cached catalogue',
    update: 'a refresh with a new catalogue',
    filter: 'applyLibraryFilter and getFilteredLibrary',
    count: 'getFilterProps',
  }
  const longTasks = Object.entries(names).map(([key, name]) => {
    // If a key had no figures, the minimum would be Infinity, and the comparison with 0 below
    // would fail.
    const figures = laterStarts.flatMap((start) => start[key] ?? [])
    const fewest = Math.min(...figures.map(({ longTasks }) => longTasks))
    const jsonAndDatabaseTime = Math.min(...figures.map((figure) => figure.jsonAndDatabaseTime))
    console.log(
      `${name}: ${fewest} tasks over 50 ms; ${jsonAndDatabaseTime.toFixed(0)} ms for JSON and IndexedDB`,
    )
    return fewest
  })
  expect({ requests, longTasks }).toEqual({ requests: [1, 0, 0], longTasks: [0, 0, 0, 0] })
})
