import type { Page } from 'playwright-core'
import { describe, test } from 'vitest'
import { signInAs } from '../journeys/support/signInAs'
import { useApplication } from '../journeys/support/useApplication'
import { installReadingMeasures } from './read/installReadingMeasures'
import { findBest } from './support/findBest'
import { giveServer } from './support/giveServer'
import { median } from './support/median'
import { report, type Figure } from './support/report'

const FRAME = 1000 / 60
const longBook = { id: 'the-long-book', words: 100_000, chapters: 40, isListed: true }

/** Two of every three in each book. */
const readParagraphs = { 'the-tall-chair': 215, 'the-long-book': 3236 }
type BookId = keyof typeof readParagraphs

const application = useApplication()

async function openBook(id: BookId): Promise<Page> {
  const page = await application.newPage()
  const server = await giveServer(page, application.address)
  await server.call('addBook', longBook)
  // What stands between the paragraphs is drawn with them.
  await server.call('addParaNotes', { bookId: id })
  const reader = { id: 'reader', name: 'Reader' }
  await server.call('addReadParagraphs', { userId: reader.id, bookId: id, count: readParagraphs[id] })
  await signInAs(page, application.address, reader)
  // A browser plays nothing to somebody who has touched nothing.
  await page.getByText('The Tall Chair').first().click()
  await page.locator('.book-content-item').first().waitFor()
  await page.evaluate(installReadingMeasures)
  await page.evaluate((slug) => void (location.hash = `#/${slug}/`), id)
  await page.evaluate((bookId) => window.reading.awaitNarration(bookId), id)
  return page
}

async function measureDelays(page: Page, speed: 'normal' | 'highest'): Promise<Figure[]> {
  const delays = await page.evaluate((wanted) => window.reading.measureWords(wanted, 200), speed)
  return [
    [`Word lit too late at ${speed} speed, median in ms`, median(delays), FRAME],
    [`Word lit too late at ${speed} speed, worst in ms`, Math.max(...delays), 50],
  ]
}

async function measureSteps(page: Page): Promise<Figure[]> {
  const silences: number[][] = []
  for (const speed of ['lowest', 'normal', 'highest'] as const) {
    silences.push(await page.evaluate((wanted) => window.reading.measureSilences(wanted, 10), speed))
  }
  const medians = silences.map(median)
  return [
    ['Pause between paragraphs too short, most in ms', -Math.min(...silences.flat()), 0],
    ['Pause between paragraphs too long, most in ms', Math.max(...silences.flat()), 250],
    ['The same at three speeds, medians apart in ms', Math.max(...medians) - Math.min(...medians), 50],
    ['Sounds kept in memory, most', await page.evaluate(() => window.reading.countSounds()), 3],
  ]
}

describe.each(Object.keys(readParagraphs) as BookId[])('%s', (id) => {
  test.each(['normal', 'highest'] as const)('lights its words in time at %s speed', async (speed) => {
    const page = await openBook(id)
    report(await findBest(() => measureDelays(page, speed)))
  })

  test("keeps the narrator's pauses", async () => {
    const page = await openBook(id)
    report(await findBest(() => measureSteps(page)))
  })

  test('scrolls without a halt', async () => {
    const page = await openBook(id)
    const measure = async (): Promise<Figure[]> => [
      [
        'Longest task while scrolling, in ms',
        await page.evaluate(() => window.reading.measureScrolling()),
        50,
      ],
    ]
    report(await findBest(measure))
  })
})
