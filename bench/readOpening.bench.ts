/*
 * Measures how long a new user waits for a book, a linked paragraph or the library. Requests in a
 * row are derived from times: the same opening runs with and without a delay in the server, and
 * the difference is divided by that delay. The other tests record which ranges of text are
 * requested, or run several measurements at once on a throttled phone page. Contexts are closed
 * after their measurements, so that earlier pages don't compete with later ones.
 */
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { phone } from '../journeys/support/phone'
import { useApplication } from '../journeys/support/useApplication'
import type { TestServer } from '../sample/server/testing/getTestServer'
import {
  measureTimeToElement,
  measureTimeToImages,
  measureTimeToAudio,
  isNetworkIdle,
  measurePlainPage,
  clickWhenEnabled,
  measureClickToText,
} from './read/opening'
import { measureWithRetries } from './support/measureWithRetries'
import { checkLimits } from './support/checkLimits'

const ATTEMPTS = 3
/** The additional time for each response of the server, in ms. */
const DELAY = 300
const TITLE = 'A Book of 100000 Words'

/** As on a phone outdoors: 1.6 Mbit/s, with a latency of 150 ms. */
const SLOW_CONNECTION = {
  offline: false,
  latency: 150,
  downloadThroughput: 200_000,
  uploadThroughput: 200_000,
}

const application = useApplication()

/** A page of a new user, with its own back end. */
interface Profile {
  page: Page
  server: TestServer
  bookId: string
}

async function createProfile(): Promise<Profile> {
  const page = await application.newPage()
  const server = await startBackEndForPage(page, application.url)
  const bookId = await server.call('addBook', { words: 100_000, chapters: 40, isListed: true })
  return { page, server, bookId }
}

/**
 * Returns the time from the click on the cover to the text, in ms. The server causes the delay, because a browser whose
 * requests are intercepted doesn't use its cache.
 */
async function openFromLibrary({ page, server }: Profile, delay: number): Promise<number> {
  // After the first opening, the address may differ from the start page only in its hash, and
  // going there would not load the document again. The blank page in between forces a full load.
  await page.goto('about:blank')
  await page.goto(application.url)
  const cover = page.getByText(TITLE).first()
  await cover.waitFor()
  await page.waitForFunction(isNetworkIdle)
  // Starts after the library is idle, so that the delay affects the requests that follow the
  // click. With a delay of 0 nothing is intercepted.
  if (delay) await server.call('intercept', { url: '/server/', delay })
  const time = await cover.evaluate(measureClickToText)
  await server.call('stopIntercepting')
  // Lets the remaining downloads end, so that the next opening can find the files in the cache.
  await page.waitForFunction(isNetworkIdle)
  return time
}

interface Times {
  first: number
  repeated: number
}

/** Opens the book twice. The second time, the browser's cache contains its files. */
async function openTwice(delay: number): Promise<Times> {
  const profile = await createProfile()
  const first = await openFromLibrary(profile, delay)
  const repeated = await openFromLibrary(profile, delay)
  await profile.page.context().close()
  return { first, repeated }
}

async function openAndMeasurePlainPage(): Promise<number> {
  const { page, bookId } = await createProfile()
  await page.goto(`${application.url}server/healthcheck`)
  const time = await page.evaluate(measurePlainPage, bookId)
  await page.context().close()
  return time
}

test('a book opens after few requests in a row, and not much later than a plain page with the same text', async () => {
  const best = {
    first: Infinity,
    repeated: Infinity,
    slowFirst: Infinity,
    slowRepeated: Infinity,
    plain: Infinity,
  }
  // Keeps the minimum for each name separately, so the values in best can come from different
  // attempts. Infinity as the start lets the first time replace it.
  const keepFastest = (times: Partial<typeof best>) => {
    for (const [name, time] of Object.entries(times)) {
      best[name as keyof typeof best] = Math.min(best[name as keyof typeof best], time)
    }
  }
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    keepFastest({ plain: await openAndMeasurePlainPage() })
    keepFastest(await openTwice(0))
    const { first: slowFirst, repeated: slowRepeated } = await openTwice(DELAY)
    keepFastest({ slowFirst, slowRepeated })
  }
  // Requests that run in parallel share one delay, so only those that wait for each other add up.
  // With 400 ms without the delay and 1300 ms with it, (1300 - 400) / 300 gives 3 requests in a
  // row.
  checkLimits([
    ['Requests in a row before the first text', (best.slowFirst - best.first) / DELAY, 3.2],
    [
      'Requests in a row before the text of a book that was opened before',
      (best.slowRepeated - best.repeated) / DELAY,
      2.2,
    ],
    ['Time to the first text, relative to a plain page', best.first / best.plain, 2.5],
  ])
})

test('a link to a paragraph loads no other text before it', async () => {
  const { page, bookId } = await createProfile()
  const ranges: { start: number; end: number }[] = []
  page.on('request', (request) => {
    if (!request.url().includes('/server/chunked/')) return
    // The last byte of a Range header is inclusive: bytes=100-299 becomes start 100 and end 300,
    // which makes end - start the size.
    const [start = 0, last = 0] = (request.headers()['range'] ?? '').match(/\d+/g)?.map(Number) ?? []
    ranges.push({ start, end: last + 1 })
  })
  await page.goto(`${application.url}#/${bookId}/?paraId=para_600`)
  await page.locator('#para_600').waitFor()
  // The paragraph can exist in the document before it is scrolled into view. While it is missing,
  // top is -1 and the wait continues.
  await page.waitForFunction(() => {
    const { top = -1 } = document.querySelector('#para_600')?.getBoundingClientRect() ?? {}
    return top >= 0 && top < innerHeight
  })
  const { start, offset } = await page.evaluate(async (id) => {
    const read = async (name: string) => (await fetch(`/server/files/${id}/${name}`)).json()
    const { map } = await read('publication.json')
    return (await read(map['index.json'])).para_600
  }, bookId)
  // The text around the paragraph may be loaded after it.
  const ownRangeIndex = ranges.findIndex((range) => range.start <= start && range.end >= start + offset)
  const bytes = ranges.slice(0, ownRangeIndex).reduce((sum, range) => sum + range.end - range.start, 0)
  // An index of -1 means that no single request covered the whole paragraph. The sum would be
  // meaningless then, so NaN takes its place.
  checkLimits([
    ['Bytes of other text that are loaded before a linked paragraph', ownRangeIndex < 0 ? NaN : bytes, 0],
  ])
  await page.context().close()
})

/** Opens a link as a new user with a slow connection. Returns the results of the measurements in the page. */
async function measureLink(
  route: string,
  ...measurements: [measure: typeof measureTimeToElement, selector: string][]
): Promise<number[]> {
  const page = await application.newPage(phone)
  const session = await page.context().newCDPSession(page)
  await session.send('Network.emulateNetworkConditions', SLOW_CONNECTION)
  // Returns as soon as the navigation is committed, so the measurements start while the page is
  // still loading. Their times count from the navigation, not from the call.
  await page.goto(application.url + route, { waitUntil: 'commit' })
  const times = await Promise.all(measurements.map(([measure, selector]) => page.evaluate(measure, selector)))
  await page.context().close()
  return times
}

test('the first page of a new user opens quickly on a slow connection', async () => {
  checkLimits(
    await measureWithRetries(async () => {
      // The four measurements run at the same time, because the last one depends on the third: the
      // click on the play button starts the audio that it waits for.
      const [text = NaN, cover = NaN, playButton = NaN, spokenWord = NaN] = await measureLink(
        '#/the-tall-chair/',
        [measureTimeToElement, '.book-content-item'],
        [measureTimeToElement, '.meta-info .book-cover-container'],
        [clickWhenEnabled, '.meta-play-button'],
        [measureTimeToAudio, 'audio'],
      )
      const [card = NaN, covers = NaN] = await measureLink(
        '',
        [measureTimeToElement, '.library-item'],
        [measureTimeToImages, '.library-item img'],
      )
      return [
        ['Linked book on a slow connection: first text, in ms', text, 4400],
        ['Linked book: cover', cover, 4600],
        ['Linked book: "Play book" is enabled', playButton, 4700],
        ['Linked book: first spoken word', spokenWord, 5200],
        ['Library: first card', card, 3400],
        ['Library: all visible covers', covers, 3400],
      ]
    }),
  )
})
