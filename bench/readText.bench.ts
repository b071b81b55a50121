import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { giveServer } from '../journeys/support/giveServer'
import { useApplication } from '../journeys/support/useApplication'
import { scrollThrough } from './read/scrollThrough'
import { report } from './support/report'

const application = useApplication()
const ATTEMPTS = 3
const NOVELLA = 'The Tall Chair'
const LONG_BOOK = 'A Book of 100000 Words'
const PARAGRAPHS_TO_SCROLL = 300

interface Opening {
  time: number
  text: number
  /** Bytes of the files that list every paragraph. */
  lists: number
}

async function openLibrary(): Promise<Page> {
  const page = await application.newPage()
  const server = await giveServer(page, application.address)
  await server.call('addBook', { words: 100_000, chapters: 40, isListed: true })
  await page.goto(application.address)
  return page
}

const awaitStableText = (page: Page) =>
  page.waitForFunction(() => document.querySelector<HTMLElement>('.book-scroll-block')?.dataset.readingArea)

/** From the press on the cover to the first text that stands still, in a profile that knows nothing. */
async function openBook(title: string): Promise<{ page: Page; opening: Opening }> {
  const page = await openLibrary()
  const opening = { time: 0, text: 0, lists: 0 }
  const sizes: Promise<void>[] = []
  let isOpen = false
  page.on('requestfinished', (request) => {
    // The text that the device gets behind it is no part of the opening.
    if (isOpen) return
    const isText = request.url().includes('/server/chunked/')
    if (!isText && !/\/server\/files\/.*\.json/.test(request.url())) return
    const add = async () => {
      opening[isText ? 'text' : 'lists'] += (await request.sizes()).responseBodySize
    }
    sizes.push(add())
  })
  const cover = page.getByText(title).first()
  await cover.waitFor()
  const start = performance.now()
  await cover.click()
  await awaitStableText(page)
  opening.time = performance.now() - start
  isOpen = true
  await Promise.all(sizes)
  // What the page loads later does not count.
  return { page, opening: { ...opening } }
}

test('a long book opens as soon as a short one', async () => {
  const attempts: [novella: Opening, long: Opening][] = []
  let paragraphs = 0
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    const [novella, long] = [await openBook(NOVELLA), await openBook(LONG_BOOK)]
    attempts.push([novella.opening, long.opening])
    await long.page.keyboard.press('End')
    await expect
      .poll(() => long.page.locator('.item.is-last').getAttribute('item-index'), { timeout: 20_000 })
      .toBeTruthy()
    paragraphs = Number(await long.page.locator('.item.is-last').getAttribute('item-index')) + 1
    await Promise.all([novella, long].map(({ page }) => page.context().close()))
  }
  const best = (ratio: (attempt: [Opening, Opening]) => number) => Math.min(...attempts.map(ratio))
  report([
    [
      'Time to the first stable text, against a novella',
      best(([novella, long]) => long.time / novella.time),
      1.5,
    ],
    ['Bytes of text for it, against a novella', best(([novella, long]) => long.text / novella.text), 1.2],
    ['Bytes of lists for each paragraph', best(([, long]) => long.lists / paragraphs), 100],
  ])
})

test.each([NOVELLA, LONG_BOOK])('scrolling through %s', async (title) => {
  const { page } = await openBook(title)
  const best = { longTasks: Infinity, movement: 0 }
  for (let attempt = 0; attempt < ATTEMPTS && best.longTasks > 0; attempt += 1) {
    let longTasks = 0
    for (const pixels of [120, -120]) {
      const figures = await page.evaluate(scrollThrough, { count: PARAGRAPHS_TO_SCROLL, pixels })
      longTasks += figures.longTasks
      best.movement = Math.max(best.movement, figures.movement)
    }
    best.longTasks = Math.min(best.longTasks, longTasks)
  }
  report([
    [`${title}: tasks over 50 ms`, best.longTasks, 0],
    [`${title}: movement of the top line in px`, best.movement, 1],
  ])
  await page.context().close()
})

async function measureMemory(page: Page): Promise<{ heap: number; elements: number }> {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return { heap: usedSize, elements: await page.locator('*').count() }
}

test('reading on does not fill the memory', async () => {
  const { page } = await openBook(LONG_BOOK)
  await page.evaluate(() => scrollTo(0, document.documentElement.scrollHeight / 2))
  await page.waitForTimeout(2000)
  const before = await measureMemory(page)
  await page.evaluate(() => scrollTo(0, 0))
  await page.waitForTimeout(2000)
  await page.evaluate(scrollThrough, { count: Infinity, pixels: 600 })
  const after = await measureMemory(page)
  report([
    ['Heap after reading it all, against its middle', after.heap / before.heap, 1.5],
    ['Elements in the page, against its middle', after.elements / before.elements, 1.5],
  ])
})
