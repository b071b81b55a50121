import { test } from 'vitest'
import type { RunningStore } from '@/core/readerStore'
import { useApplication } from '../journeys/support/useApplication'
import { markBook } from './marks/markBook'
import { findLeast, openLibrary, openMarkedBook } from './marks/openMarkedBook'
import { scrollThrough } from './read/scrollThrough'
import { median } from './support/median'
import { report } from './support/report'

const FRAME = 1000 / 60

const application = useApplication()

/** Runs in the page. */
async function expandNotes(): Promise<void> {
  const host = document.querySelector('#application') as unknown as {
    __vue_app__: { config: { globalProperties: { $store: RunningStore } } }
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
  const delay = await findLeast(async () =>
    median(await page.evaluate(() => window.reading.measureWords('normal', 100))),
  )
  // Comes last: it ends far from the words that are spoken.
  const { movement } = await page.evaluate(scrollThrough, { count: 300, pixels: 120 })
  report([
    ['Longest task while scrolling, in ms', scrolling, 50],
    ['Movement of the top line, in px', movement, 1],
    ['Word lit too late, median in ms', delay, FRAME],
    ['Scripts of the text editor before the first text, in characters', scripts, 0],
  ])
})
