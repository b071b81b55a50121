import type { Page } from 'playwright-core'
import { test } from 'vitest'
import type { RootStore } from '../src/core/store'
import { giveServer } from '../journeys/support/giveServer'
import { useApplication } from '../journeys/support/useApplication'
import { generateCatalogue } from '../sample/library/generateCatalogue'
import { report } from './support/report'

const TRIES = 3
const LONG = 200
const SHORT = 14

const application = useApplication()

const ids = Object.values(generateCatalogue(LONG * 2).libraryView)
  .flat()
  .filter(({ type }) => type === 'Book')
  .map(({ id }) => id)

/** As if so many books had been read today. */
const readBooks = (page: Page, count: number): Promise<void> =>
  page.evaluate(
    (books) => {
      const host = document.querySelector('#application') as unknown as {
        __vue_app__: { config: { globalProperties: { $store: RootStore } } }
      }
      const now = Date.now()
      const publications = Object.fromEntries(
        books.map((id, index) => [id, { readWords: 700, changedAt: now - index }]),
      )
      const day = { date: new Date().toISOString().slice(0, 10), minutesRead: 60, totalWords: 9000 }
      const activity = { activity: [{ ...day, goal: 20, achievedGoal: true, publications, changedAt: now }] }
      const { $store } = host.__vue_app__.config.globalProperties
      const show = (): void => $store.commit('ActivityStore/setUserActivity', activity)
      Object.assign(window, { show })
      show()
      // What the user's documents say may come at any time.
      $store.subscribe(({ type, payload }) => {
        const isOthers = type === 'ActivityStore/setUserActivity' && payload !== activity
        if (isOthers && Reflect.get(window, 'show') === show) show()
      })
    },
    ids.slice(0, count),
  )

/** In ms, of the tasks while the report is made; its size in bytes. */
async function makeReport(page: Page, count: number): Promise<{ longest: number; size: number }> {
  await readBooks(page, count)
  await page.getByRole('tab', { name: `All (${count})` }).waitFor()
  await page.evaluate(() => {
    const tasks: number[] = []
    Object.assign(window, { tasks })
    new PerformanceObserver((list) =>
      tasks.push(...list.getEntries().map(({ duration }) => duration)),
    ).observe({ type: 'longtask' })
  })
  await page.locator('#activity-menu').click()
  const download = page.waitForEvent('download')
  await page.getByText('Download PDF').click()
  const stream = await (await download).createReadStream()
  let size = 0
  for await (const part of stream) size += (part as Buffer).length
  const longest = await page.evaluate(() => Math.max(50, ...(Reflect.get(window, 'tasks') as number[])))
  return { longest, size }
}

test('a report of many books holds the page up no longer than a short one', async () => {
  const page = await application.newPage({ viewport: { width: 1400, height: 900 } })
  const server = await giveServer(page, application.address)
  await server.call('generateCatalogue', { count: LONG * 2 })
  await page.goto(`${application.address}#/dashboard/`)
  await page.locator('.activity-placeholder').waitFor()
  await page.locator('.app-footer').waitFor()

  const best = { short: Infinity, long: Infinity, size: 0 }
  for (let attempt = 0; attempt < TRIES; attempt += 1) {
    best.short = Math.min(best.short, (await makeReport(page, SHORT)).longest)
    const { longest, size } = await makeReport(page, LONG)
    best.long = Math.min(best.long, longest)
    best.size = size
  }
  report([
    [`longest task of a report of ${LONG} books over one of ${SHORT}`, best.long / best.short, 2],
    [`megabytes of the report of ${LONG} books`, best.size / 1e6, 10],
  ])
})
