import type { Page } from 'playwright-core'
import { describe, test } from 'vitest'
import { giveServer } from '../journeys/support/giveServer'
import { signInAs } from '../journeys/support/signInAs'
import { useApplication } from '../journeys/support/useApplication'
import { installReadingMeasures } from './read/installReadingMeasures'
import { measureDelays, measureScrolling, measureSteps } from './read/readingFigures'
import { findBest } from './support/findBest'
import { report } from './support/report'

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
    report(await findBest(() => measureScrolling(page)))
  })
})
