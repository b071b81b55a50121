import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { countTransformed, measureGrowth } from './catalogue/measureGrowth'
import type { measureTasks } from './catalogue/measureTasks'
import { usePage } from './support/usePage'

const ROUNDS = 3
const STARTS = 5

const growth = '/bench/catalogue/measureGrowth.ts'
const tasks = '/bench/catalogue/measureTasks.ts'

const openPage = usePage(growth, tasks)

type Result<Function extends (...values: never[]) => unknown> = Awaited<ReturnType<Function>>

const run = <Found>(page: Page, module: string, call: string): Promise<Found> =>
  page.evaluate(`import('${module}').then((module) => module.${call})`)

test('the time grows with the number of records, not faster', async () => {
  const page = await openPage()
  const rounds: Result<typeof measureGrowth>[] = []
  for (let round = 0; round < ROUNDS; round += 1) rounds.push(await run(page, growth, 'measureGrowth()'))
  const missed = Object.keys(rounds[0] ?? {}).filter((name) => {
    const ratios = rounds.map((times) => (times[name]?.[1] ?? NaN) / (times[name]?.[0] ?? NaN))
    const bound = name.includes('look-ups') ? 1.7 : 2.5
    const ratio = Math.min(...ratios)
    const time = Math.min(...rounds.map((times) => times[name]?.[0] ?? NaN))
    console.log(
      `${name}: ${time.toFixed(1)} ms, for twice the records ${ratio.toFixed(2)} times (at most ${bound})`,
    )
    return !(ratio <= bound)
  })
  expect(missed).toEqual([])
})

test('a page that opens changes nothing', async () => {
  const changed = await run<Result<typeof countTransformed>>(await openPage(), growth, 'countTransformed()')
  console.log(`transformToClientData: ${changed.records} records built, ${changed.lists} lists sorted`)
  expect(changed).toEqual({ records: 0, lists: 0 })
})

test('the screen waits for no task, and the library is downloaded once', async () => {
  const page = await openPage()
  const first = await run<Result<typeof measureTasks>>(page, tasks, 'measureTasks(1)')
  const later: Result<typeof measureTasks>[] = []
  for (let start = 0; start < STARTS; start += 1) {
    await page.reload()
    later.push(await run(page, tasks, `measureTasks(${start + 2})`))
  }
  const requests = [first.start, later[0]?.start, later[0]?.refresh].map((work) => work?.requests)
  console.log(`Requests for the library at the first start, the second and a refresh: ${requests.join(', ')}`)
  const names = {
    start: 'initState from cached rows',
    renewal: 'a refresh with a new library',
    filter: 'applyLibraryFilter and getFilteredLibrary',
    count: 'getFilterProps',
  }
  const longTasks = Object.entries(names).map(([key, name]) => {
    const works = later.flatMap((start) => start[key] ?? [])
    const fewest = Math.min(...works.map((work) => work.longTasks))
    const browserWork = Math.min(...works.map((work) => work.browserWork))
    console.log(`${name}: ${fewest} tasks over 50 ms; ${browserWork.toFixed(0)} ms are the browser's own`)
    return fewest
  })
  expect({ requests, longTasks }).toEqual({ requests: [1, 0, 0], longTasks: [0, 0, 0, 0] })
})
