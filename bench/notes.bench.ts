import { test } from 'vitest'
import type { RootStore } from '@/core/readerStore'
import { getStore } from '../journeys/support/getStore'
import { useApplication } from '../journeys/support/useApplication'
import { addHighlights } from './marks/addHighlights'
import { getLowestMeasurement, openLibrary, openLongBook } from './marks/openLongBook'
import { countRowsOfFirstChapter, measureNotesFilter, toggleNotesTab } from './notes/notesTab'
import { measureSearchSteps } from './notes/measureSearchSteps'
import { scrollWithPauses } from './read/scrollWithPauses'
import { getMedian } from './support/getMedian'
import { checkLimits } from './support/checkLimits'

const FRAME = 1000 / 60

const application = useApplication()

/** Runs in the page. Shows the complete notes next to the text. */
async function expandNotes(store: RootStore): Promise<void> {
  const bookId = store.getters['OpenParameterStore/getPublicationId']
  await store.dispatch('ReadingSettingsStore/setExpandedNotesMode', { bookId, expandedNotesMode: true })
}

test('1,000 notes next to the text hardly slow down a book', async () => {
  const page = await openLibrary(application)
  const store = await getStore(page)
  await openLongBook(page)
  const editorScriptsSize = await page.evaluate(async () => {
    const files = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js'))
    const texts = await Promise.all(files.map(async ({ name }) => (await fetch(name)).text()))
    return texts.filter((text) => text.includes('ql-editor') && text.includes('ql-clipboard')).join('').length
  })
  await store.evaluate(addHighlights, { count: 2000, inNarratedParagraph: 20 })
  await store.evaluate(expandNotes)
  const scrolling = await getLowestMeasurement(() => page.evaluate(() => window.reading.measureScrolling()))
  await toggleNotesTab(page)
  const rows = await countRowsOfFirstChapter(page)
  const delay = await getLowestMeasurement(async () =>
    getMedian(await page.evaluate(() => window.reading.measureHighlightDelays('normal', 100))),
  )
  await toggleNotesTab(page)
  // Must be the last measurement, because it scrolls away from the spoken text.
  const { movement } = await page.evaluate(scrollWithPauses, { count: 300, pixels: 120 })
  checkLimits([
    ['Longest task while scrolling, in ms', scrolling, 50],
    ['Movement of the first visible paragraph, in px', movement, 1],
    ['Delay until a word is highlighted while the notes tab is open, median in ms', delay, FRAME],
    ['Rendered rows of a chapter with many notes', rows, 41],
    ["Characters of the text editor's scripts that are loaded before the text", editorScriptsSize, 0],
  ])
})

test('the filter of the notes is fast in a book that was just opened', async () => {
  const measureWithHighlights = async (count: number) => {
    const page = await openLibrary(application)
    // The application also downloads the open book. Playwright decodes each text file that arrives, which blocks the
    // page for up to 90 ms and doesn't happen to users. So this download never gets an answer.
    await page.route('**/server/files/*/*.html*', () => undefined)
    await openLongBook(page)
    await (await getStore(page)).evaluate(addHighlights, { count, inNarratedParagraph: 20 })
    await toggleNotesTab(page)
    const figures = await measureNotesFilter(page)
    await page.context().close()
    return figures
  }
  const [few, many] = [await measureWithHighlights(200), await measureWithHighlights(2000)]
  checkLimits([
    ['Requests for text until the first result', many.requests, 20],
    ['Longest task until then, in ms', many.longestTask, 50],
    [
      'Time from the next key to the new list with 2,000 notes, relative to 200',
      many.nextKeyTime / few.nextKeyTime,
      2,
    ],
  ])
})

test('the next search result is shown as fast in a long book as in a short one', async () => {
  const page = await openLibrary(application)
  const novella = await measureSearchSteps(page)
  await page.locator('.search-navigation-block .close-icon').click()
  await openLongBook(page)
  checkLimits([
    [
      'Time from the "next" button to the stable text, relative to a novella',
      (await measureSearchSteps(page)) / novella,
      1.5,
    ],
  ])
})
