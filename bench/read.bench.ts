/*
 * Benchmarks narration and scrolling in a book that the user has partly read, once for a short
 * book and once for a long one. Every test opens a fresh page through openBook and hands a
 * measurement to measureWithRetries, whose figures go to checkLimits. The book is opened outside
 * the retried callback, so a repeated measurement uses the same page.
 */
import type { Page } from 'playwright-core'
import { describe, test } from 'vitest'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { signInAs } from '../journeys/support/signInAs'
import { useApplication } from '../journeys/support/useApplication'
import { installReadingMeasures } from './read/installReadingMeasures'
import { measureHighlighting, measureScrolling, measurePauses } from './read/readingFigures'
import { measureWithRetries } from './support/measureWithRetries'
import { checkLimits } from './support/checkLimits'

/**
 * The id must equal a key of readParagraphs, because openBook uses that key in the address and in
 * its calls to the back end.
 */
const longBook = { id: 'the-long-book', words: 100_000, chapters: 40, isListed: true }

/** How many paragraphs of each book the user has read: two of every three. */
const readParagraphs = { 'the-tall-chair': 215, 'the-long-book': 3236 }
type BookId = keyof typeof readParagraphs

const application = useApplication()

async function openBook(id: BookId): Promise<Page> {
  const page = await application.newPage()
  const server = await startBackEndForPage(page, application.url)
  await server.call('addBook', longBook)
  // Adds paragraph notes, because they have to be rendered while the user scrolls, too.
  await server.call('addParaNotes', { bookId: id })
  const user = { id: 'reader', name: 'Reader' }
  await server.call('addReadParagraphs', { userId: user.id, bookId: id, count: readParagraphs[id] })
  await signInAs(page, application.url, user)
  // Browsers play audio only after a click.
  await page.getByText('The Tall Chair').first().click()
  await page.locator('.book-content-item').first().waitFor()
  await installReadingMeasures(page)
  // Changing only the hash keeps the document, so window.reading stays installed. A full
  // navigation would remove it.
  await page.evaluate((slug) => void (location.hash = `#/${slug}/`), id)
  // A visible paragraph would prove nothing here, as the text of the first book was already on the
  // screen.
  await page.evaluate((bookId) => window.reading.waitForNarration(bookId), id)
  return page
}

describe.each(Object.keys(readParagraphs) as BookId[])('%s', (id) => {
  test.each(['normal', 'highest'] as const)(
    'the narration highlights each word without a delay at %s speed',
    async (speed) => {
      const page = await openBook(id)
      checkLimits(await measureWithRetries(() => measureHighlighting(page, speed)))
    },
  )

  test("the narrator's pauses are kept", async () => {
    const page = await openBook(id)
    checkLimits(await measureWithRetries(() => measurePauses(page)))
  })

  test('the text scrolls without interruptions', async () => {
    const page = await openBook(id)
    checkLimits(await measureWithRetries(() => measureScrolling(page)))
  })
})
