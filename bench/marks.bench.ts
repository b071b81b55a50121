import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { useApplication } from '../journeys/support/useApplication'
import { countMarkedParagraphs, markBook, measureOpening } from './marks/markBook'
import { installReadingMeasures } from './read/installReadingMeasures'
import { giveServer } from './support/giveServer'
import { median } from './support/median'
import { report } from './support/report'

const FRAME = 1000 / 60
const ATTEMPTS = 3
const book = { id: 'the-marked-book', words: 100_000, chapters: 40, isListed: true }

const application = useApplication()

async function openLibrary(): Promise<Page> {
  const page = await application.newPage()
  const server = await giveServer(page, application.address)
  await server.call('addBook', book)
  await page.goto(application.address)
  // A browser plays nothing to somebody who has touched nothing.
  await page.getByText('The Tall Chair').first().click()
  await page.locator('.book-content-item').first().waitFor()
  await page.evaluate(installReadingMeasures)
  return page
}

async function openBook(page: Page): Promise<void> {
  await page.evaluate((slug) => void (location.hash = `#/${slug}/`), book.id)
  await page.evaluate((id) => window.reading.awaitNarration(id), book.id)
}

async function findLeast(measure: () => Promise<number>): Promise<number> {
  const values: number[] = []
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) values.push(await measure())
  return Math.min(...values)
}

test('a book with 2,000 highlights', async () => {
  const page = await openLibrary()
  const open = () => page.evaluate(measureOpening, book.id)
  const bare = await findLeast(open)
  await openBook(page)
  await page.evaluate(markBook, { count: 2000, crowded: 20 })
  const marked = await findLeast(open)
  await openBook(page)
  const scrolling = await findLeast(() => page.evaluate(() => window.reading.measureScrolling()))
  const delay = await findLeast(async () =>
    median(await page.evaluate(() => window.reading.measureWords('normal', 100))),
  )
  report([
    ['Longest task while scrolling, in ms', scrolling, 50],
    ['Opening with highlights, against without', marked / bare, 1.2],
    ['Paragraphs changed by one new highlight', await page.evaluate(countMarkedParagraphs), 1],
    ['Word lit too late among 20 highlights, median in ms', delay, FRAME],
  ])
})
