/*
 * Compares how long the page is blocked while it creates a PDF report of 14 books and one of 200.
 * The activity is written straight into the page's store, then the report is downloaded through
 * the menu while an observer records long tasks. Both sizes take turns in the same page, and the
 * shortest time of three attempts counts for each of them.
 */
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { desktop } from '../journeys/support/desktop'
import { getStore } from '../journeys/support/getStore'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { useApplication } from '../journeys/support/useApplication'
import { generateCatalogue } from '../sample/library/generateCatalogue'
import { checkLimits } from './support/checkLimits'

const ATTEMPTS = 3
const MANY_BOOKS = 200
const FEW_BOOKS = 14

const application = useApplication()

/**
 * Records of other types are dropped, so more are generated than needed. The server gets the same
 * count in the test below. If fewer than 200 books were left, `slice` would return too few ids
 * without an error.
 */
const ids = Object.values(generateCatalogue(MANY_BOOKS * 2).libraryView)
  .flat()
  .filter(({ type }) => type === 'Book')
  .map(({ id }) => id)

/** Shows the activity of a user who has read this many books today. */
const showActivityOfBooks = async (page: Page, count: number): Promise<void> =>
  (await getStore(page)).evaluate(
    (store, books) => {
      const now = Date.now()
      const publications = Object.fromEntries(
        books.map((id, index) => [id, { readWords: 700, changedAt: now - index }]),
      )
      const day = { date: new Date().toISOString().slice(0, 10), minutesRead: 60, totalWords: 9000 }
      const activity = { activity: [{ ...day, goal: 20, achievedGoal: true, publications, changedAt: now }] }
      const show = (): void => store.commit('ActivityStore/setUserActivity', activity)
      // Must happen before the first commit: subscribers of earlier calls see that commit as a
      // foreign one, and would restore their own activity if `show` were still theirs.
      Object.assign(window, { show })
      show()
      // The activity from the user's documents can arrive at any time, and would replace this one. The next call of
      // `showActivityOfBooks` replaces `show`, so that only the newest activity is restored.
      store.subscribe(({ type, payload }) => {
        // `show` commits the same object again, so this comparison by identity also ends the
        // recursion.
        const isOtherActivity = type === 'ActivityStore/setUserActivity' && payload !== activity
        if (isOtherActivity && Reflect.get(window, 'show') === show) show()
      })
    },
    ids.slice(0, count),
  )

/** Downloads the report. Returns the duration of the longest task in ms, and the size of the file in bytes. */
async function measureReport(page: Page, count: number): Promise<{ longest: number; size: number }> {
  await showActivityOfBooks(page, count)
  await page.getByRole('tab', { name: `All (${count})` }).waitFor()
  // Observing starts after the tab shows the new count, which keeps earlier work on the new
  // activity out of the figures.
  await page.evaluate(() => {
    const tasks: number[] = []
    Object.assign(window, { tasks })
    new PerformanceObserver((list) =>
      tasks.push(...list.getEntries().map(({ duration }) => duration)),
    ).observe({ type: 'longtask' })
  })
  await page.locator('#activity-menu').click()
  // The wait begins before the click, because an event that fires earlier would be missed.
  const download = page.waitForEvent('download')
  await page.getByText('Download PDF').click()
  const stream = await (await download).createReadStream()
  let size = 0
  for await (const part of stream) size += (part as Buffer).length
  // Tasks up to 50 ms are not reported, so 50 stands for a report without long tasks: [] gives 50,
  // and [80, 120] gives 120.
  const longest = await page.evaluate(() => Math.max(50, ...(Reflect.get(window, 'tasks') as number[])))
  return { longest, size }
}

test('creating a report of 200 books blocks the page hardly longer than a report of 14 books', async () => {
  const page = await application.newPage(desktop)
  const server = await startBackEndForPage(page, application.url)
  await server.call('generateCatalogue', { count: MANY_BOOKS * 2 })
  await page.goto(`${application.url}#/dashboard/`)
  await page.locator('.activity-placeholder').waitFor()
  await page.locator('.app-footer').waitFor()

  const fastest = { short: Infinity, long: Infinity, size: 0 }
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    fastest.short = Math.min(fastest.short, (await measureReport(page, FEW_BOOKS)).longest)
    const { longest, size } = await measureReport(page, MANY_BOOKS)
    fastest.long = Math.min(fastest.long, longest)
    fastest.size = size
  }
  checkLimits([
    [
      `Longest task for a report of ${MANY_BOOKS} books, relative to ${FEW_BOOKS} books`,
      fastest.long / fastest.short,
      2,
    ],
    [`Size of the report of ${MANY_BOOKS} books in MB`, fastest.size / 1e6, 10],
  ])
})
