import type { Page } from 'playwright-core'
import { startBackEndForPage } from '../../journeys/support/startBackEndForPage'
import type { Application } from '../../journeys/support/useApplication'
import { installReadingMeasures } from '../read/installReadingMeasures'

const ATTEMPTS = 3
export const longBook = { id: 'the-marked-book', words: 100_000, chapters: 40, isListed: true }

/** Opens a page that can play audio. Its library contains the long book. */
export async function openLibrary(application: Application): Promise<Page> {
  const page = await application.newPage()
  const server = await startBackEndForPage(page, application.url)
  await server.call('addBook', longBook)
  await page.goto(application.url)
  // Browsers play audio only after a click.
  await page.getByText('The Tall Chair').first().click()
  await page.locator('.book-content-item').first().waitFor()
  await installReadingMeasures(page)
  return page
}

/** Opens the long book, and waits until its narration can be played. */
export async function openLongBook(page: Page): Promise<void> {
  await page.evaluate((slug) => void (location.hash = `#/${slug}/`), longBook.id)
  await page.evaluate((id) => window.reading.waitForNarration(id), longBook.id)
}

/** Measures three times. Returns the lowest value, because other programs can slow down a measurement. */
export async function getLowestMeasurement(measure: () => Promise<number>): Promise<number> {
  const values: number[] = []
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) values.push(await measure())
  return Math.min(...values)
}
