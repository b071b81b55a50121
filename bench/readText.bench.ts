/*
 * Compares a long book with a novella during opening, and checks scrolling and memory while the
 * user reads on. Several limits are ratios, which depend less on the speed of the machine than
 * plain times. openBook gives each call a fresh page with its own back end and ends once the text
 * is stable, and the later tests go on with the page that it returns.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { useApplication } from '../journeys/support/useApplication'
import { scrollWithPauses } from './read/scrollWithPauses'
import { checkLimits } from './support/checkLimits'

const application = useApplication()
const ATTEMPTS = 3
const NOVELLA = 'The Tall Chair'
const LONG_BOOK = 'A Book of 100000 Words'
const PARAGRAPHS_TO_SCROLL = 300

interface Opening {
  /** In ms. */
  time: number
  /** The size of the loaded text, in bytes. */
  text: number
  /** The size of the files that list all paragraphs, in bytes. */
  lists: number
}

async function openLibrary(): Promise<Page> {
  const page = await application.newPage()
  const server = await startBackEndForPage(page, application.url)
  await server.call('addBook', { words: 100_000, chapters: 40, isListed: true })
  await page.goto(application.url)
  return page
}

/**
 * The wait ends when the attribute has a value that isn't empty. A missing element counts as not
 * stable, so this can be called before the book appears.
 */
const waitForStableText = (page: Page) =>
  page.waitForFunction(() => document.querySelector<HTMLElement>('.book-scroll-block')?.dataset.readingArea)

/** Opens a book as a new user, and measures what happens between the click on the cover and the stable text. */
async function openBook(title: string): Promise<{ page: Page; opening: Opening }> {
  const page = await openLibrary()
  const opening = { time: 0, text: 0, lists: 0 }
  const sizes: Promise<void>[] = []
  let isOpen = false
  page.on('requestfinished', (request) => {
    // The application then downloads the rest of the text, which doesn't count.
    if (isOpen) return
    const isText = request.url().includes('/server/chunked/')
    if (!isText && !/\/server\/files\/.*\.json/.test(request.url())) return
    const addSize = async () => {
      opening[isText ? 'text' : 'lists'] += (await request.sizes()).responseBodySize
    }
    sizes.push(addSize())
  })
  // Waiting for the cover first keeps the loading of the library out of the measured time.
  const cover = page.getByText(title).first()
  await cover.waitFor()
  const start = performance.now()
  await cover.click()
  await waitForStableText(page)
  opening.time = performance.now() - start
  isOpen = true
  await Promise.all(sizes)
  // Returns a copy, because later requests still change the original.
  return { page, opening: { ...opening } }
}

test('a long book opens about as fast as a short one', async () => {
  const attempts: [novella: Opening, long: Opening][] = []
  let paragraphs = 0
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    // The awaits run one after the other, so the long book is opened only after the text of the
    // novella is stable.
    const [novella, long] = [await openBook(NOVELLA), await openBook(LONG_BOOK)]
    attempts.push([novella.opening, long.opening])
    // The last paragraph may not be rendered until the page is scrolled to the end. Its index
    // counts from 0, so 999 means 1000 paragraphs.
    await long.page.keyboard.press('End')
    await expect
      .poll(() => long.page.locator('.item.is-last').getAttribute('item-index'), { timeout: 20_000 })
      .toBeTruthy()
    paragraphs = Number(await long.page.locator('.item.is-last').getAttribute('item-index')) + 1
    await Promise.all([novella, long].map(({ page }) => page.context().close()))
  }
  // Divides within one attempt before it takes the minimum, so a slow moment of the machine can
  // affect both sides. Times of 900 and 750 ms give 1.2.
  const getLowestRatio = (ratio: (attempt: [Opening, Opening]) => number) => Math.min(...attempts.map(ratio))
  checkLimits([
    [
      'Time to the stable text, relative to a novella',
      getLowestRatio(([novella, long]) => long.time / novella.time),
      1.5,
    ],
    [
      'Bytes of text until then, relative to a novella',
      getLowestRatio(([novella, long]) => long.text / novella.text),
      1.2,
    ],
    [
      'Bytes of lists and indexes for each paragraph',
      getLowestRatio(([, long]) => long.lists / paragraphs),
      100,
    ],
  ])
})

test.each([NOVELLA, LONG_BOOK])('scrolling through "%s" causes no long tasks and no jumps', async (title) => {
  const { page } = await openBook(title)
  const best = { longTasks: Infinity, movement: 0 }
  // The first attempt without long tasks ends the loop: counts of 2 and then 0 make two attempts.
  // Movement keeps its worst value instead, so a jump in an earlier attempt still counts.
  for (let attempt = 0; attempt < ATTEMPTS && best.longTasks > 0; attempt += 1) {
    let longTasks = 0
    for (const pixels of [120, -120]) {
      const figures = await page.evaluate(scrollWithPauses, { count: PARAGRAPHS_TO_SCROLL, pixels })
      longTasks += figures.longTasks
      best.movement = Math.max(best.movement, figures.movement)
    }
    best.longTasks = Math.min(best.longTasks, longTasks)
  }
  checkLimits([
    [`${title}: tasks over 50 ms`, best.longTasks, 0],
    [`${title}: movement of the first visible paragraph in px`, best.movement, 1],
  ])
  await page.context().close()
})

async function measureMemory(page: Page): Promise<{ heap: number; elements: number }> {
  const session = await page.context().newCDPSession(page)
  // Objects that are no longer used would otherwise be part of the heap size and blur the
  // comparison.
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  return { heap: usedSize, elements: await page.locator('*').count() }
}

test('reading to the end of a long book does not use more and more memory', async () => {
  const { page } = await openBook(LONG_BOOK)
  // The middle serves as the baseline, after 2 seconds for the text to render. The page then
  // returns to the top, because the second measurement has to follow a scroll through the book
  // from its start.
  await page.evaluate(() => scrollTo(0, document.documentElement.scrollHeight / 2))
  await page.waitForTimeout(2000)
  const before = await measureMemory(page)
  await page.evaluate(() => scrollTo(0, 0))
  await page.waitForTimeout(2000)
  await page.evaluate(scrollWithPauses, { count: Infinity, pixels: 600 })
  const after = await measureMemory(page)
  checkLimits([
    ['Memory at the end of the book, relative to its middle', after.heap / before.heap, 1.5],
    ['Elements at the end of the book, relative to its middle', after.elements / before.elements, 1.5],
  ])
})
