import { test } from 'vitest'
import type { RootStore } from '@/core/readerStore'
import { useApplication } from '../journeys/support/useApplication'
import { markBook } from './marks/markBook'
import { findLeast, openLibrary, openMarkedBook } from './marks/openMarkedBook'
import { countFirstRows, measureFilter, toggleNotesTab } from './notes/notesTab'
import { stepThroughSearch } from './notes/stepThroughSearch'
import { scrollThrough } from './read/scrollThrough'
import { median } from './support/median'
import { report } from './support/report'

const FRAME = 1000 / 60

const application = useApplication()

/** Runs in the page. */
async function expandNotes(): Promise<void> {
  const host = document.querySelector('#application') as unknown as {
    __vue_app__: { config: { globalProperties: { $store: RootStore } } }
  }
  const store = host.__vue_app__.config.globalProperties.$store
  const bookId = store.getters['OpenParameterStore/getPublicationId']
  await store.dispatch('ReadingSettingsStore/setExpandedNotesMode', { bookId, expandedNotesMode: true })
}

test('1,000 notes stand expanded beside the text', async () => {
  const page = await openLibrary(application)
  await openMarkedBook(page)
  const scripts = await page.evaluate(async () => {
    const files = performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js'))
    const texts = await Promise.all(files.map(async ({ name }) => (await fetch(name)).text()))
    return texts.filter((text) => text.includes('ql-editor') && text.includes('ql-clipboard')).join('').length
  })
  await page.evaluate(markBook, { count: 2000, crowded: 20 })
  await page.evaluate(expandNotes)
  const scrolling = await findLeast(() => page.evaluate(() => window.reading.measureScrolling()))
  await toggleNotesTab(page)
  const rows = await countFirstRows(page)
  const delay = await findLeast(async () =>
    median(await page.evaluate(() => window.reading.measureWords('normal', 100))),
  )
  await toggleNotesTab(page)
  // Comes last: it ends far from the words that are spoken.
  const { movement } = await page.evaluate(scrollThrough, { count: 300, pixels: 120 })
  report([
    ['Longest task while scrolling, in ms', scrolling, 50],
    ['Movement of the top line, in px', movement, 1],
    ['Word lit too late beside the notes tab, median in ms', delay, FRAME],
    ['Rows drawn of a chapter with many notes', rows, 41],
    ['Scripts of the text editor before the first text, in characters', scripts, 0],
  ])
})

test('the filter finds notes in a book that was just opened', async () => {
  const measure = async (count: number) => {
    const page = await openLibrary(application)
    await openMarkedBook(page)
    await page.evaluate(markBook, { count, crowded: 20 })
    await toggleNotesTab(page)
    const figures = await measureFilter(page)
    await page.context().close()
    return figures
  }
  const [few, many] = [await measure(200), await measure(2000)]
  report([
    ['Requests for text until the first result', many.requests, 20],
    ['Longest task meanwhile, in ms', many.longestTask, 50],
    ['A further key to the new list, 2,000 notes against 200', many.furtherKey / few.furtherKey, 2],
  ])
})

test('a search steps through a long book as fast as through a short one', async () => {
  const page = await openLibrary(application)
  const novella = await stepThroughSearch(page)
  await page.locator('.search-navigation-block .close-icon').click()
  await openMarkedBook(page)
  report([['"Next" to the stable text, against a novella', (await stepThroughSearch(page)) / novella, 1.5]])
})
