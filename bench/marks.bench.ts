import { test } from 'vitest'
import { useApplication } from '../journeys/support/useApplication'
import { countMarkedParagraphs, markBook, measureOpening } from './marks/markBook'
import { findLeast, markedBook, openLibrary, openMarkedBook } from './marks/openMarkedBook'
import { median } from './support/median'
import { report } from './support/report'

const FRAME = 1000 / 60

const application = useApplication()

test('a book with 2,000 highlights', async () => {
  const page = await openLibrary(application)
  const open = () => page.evaluate(measureOpening, markedBook.id)
  const bare = await findLeast(open)
  await openMarkedBook(page)
  await page.evaluate(markBook, { count: 2000, crowded: 20 })
  const marked = await findLeast(open)
  await openMarkedBook(page)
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
