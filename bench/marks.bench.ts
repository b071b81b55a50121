import { expect, test } from 'vitest'
import { giveServer } from '../journeys/support/giveServer'
import { useApplication } from '../journeys/support/useApplication'
import { countRenewedElements } from './marks/countRenewedElements'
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

test('a selection of 1,000 words', async () => {
  const words = Array.from({ length: 1010 }, (_, index) => `w${String(index).padStart(4, '0')}`)
  // All of them stand on the screen.
  const page = await application.newPage({ viewport: { width: 1400, height: 6000 } })
  const server = await giveServer(page, application.address)
  await server.call('addBook', { id: 'one-paragraph', text: words.join(' '), isListed: true })
  await page.goto(`${application.address}#/one-paragraph/`)
  await page.getByRole('button', { name: 'Show Progress Bar' }).waitFor()
  const [few = 0, many = 0] = await countRenewedElements(page, words, [2, 1000])
  expect(few).toBeGreaterThan(0)
  report([['Elements that come and go with one more selected word', many, few]])
})
