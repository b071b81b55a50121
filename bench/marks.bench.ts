/*
 * Checks that many highlights and long selections don't make a book slow. The first test opens the
 * same long book with and without highlights and compares the times, then measures scrolling and
 * narration with the highlights in place. The second compares the changed elements for a short and
 * a long selection in one paragraph. Most of the measuring code runs inside the page.
 */
import { expect, test } from 'vitest'
import { getStore } from '../journeys/support/getStore'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { useApplication } from '../journeys/support/useApplication'
import { countChangedElements } from './marks/countChangedElements'
import { countChangedParagraphs, addHighlights, measureBookOpening } from './marks/addHighlights'
import { getLowestMeasurement, longBook, openLibrary, openLongBook } from './marks/openLongBook'
import { getMedian } from './support/getMedian'
import { checkLimits } from './support/checkLimits'

const FRAME = 1000 / 60

const application = useApplication()

test('2,000 highlights hardly slow down a book', async () => {
  const page = await openLibrary(application)
  const store = await getStore(page)
  const measureOpening = () => store.evaluate(measureBookOpening, longBook.id)
  // This is the baseline, so it has to be measured before any highlights are added.
  const timeWithoutHighlights = await getLowestMeasurement(measureOpening)
  // The highlights are added to whichever book is open, so the long one must be open first.
  await openLongBook(page)
  await store.evaluate(addHighlights, { count: 2000, inNarratedParagraph: 20 })
  const timeWithHighlights = await getLowestMeasurement(measureOpening)
  await openLongBook(page)
  const scrolling = await getLowestMeasurement(() => page.evaluate(() => window.reading.measureScrolling()))
  const delay = await getLowestMeasurement(async () =>
    getMedian(await page.evaluate(() => window.reading.measureHighlightDelays('normal', 100))),
  )
  checkLimits([
    ['Longest task while scrolling, in ms', scrolling, 50],
    [
      'Time to open the book, relative to one without highlights',
      timeWithHighlights / timeWithoutHighlights,
      1.2,
    ],
    ['Paragraphs that change for one new highlight', await store.evaluate(countChangedParagraphs), 1],
    ['Delay until a word is highlighted in a paragraph with 20 highlights, median in ms', delay, FRAME],
  ])
})

test('adding a word to a selection of 1,000 words changes no more elements than to a selection of two', async () => {
  // The words run from w0000 to w1009. Their fixed width makes each ending unique, which helps to
  // recognise the last selected word.
  const words = Array.from({ length: 1010 }, (_, index) => `w${String(index).padStart(4, '0')}`)
  // The page is high enough to show all words.
  const page = await application.newPage({ viewport: { width: 1400, height: 6000 } })
  const server = await startBackEndForPage(page, application.url)
  await server.call('addBook', { id: 'one-paragraph', text: words.join(' '), isListed: true })
  await page.goto(`${application.url}#/one-paragraph/`)
  await page.getByRole('button', { name: 'Show Progress Bar' }).waitFor()
  // The selection grows from 2 to 3 words and later from 1,000 to 1,001, and only these two steps
  // are counted.
  const [few = 0, many = 0] = await countChangedElements(page, words, [2, 1000])
  // If no changes were observed at all, both counts would be 0 and the comparison below would mean
  // nothing.
  expect(few).toBeGreaterThan(0)
  checkLimits([['Elements that are added or removed for one more selected word', many, few]])
})
