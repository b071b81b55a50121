import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { giveServer } from '../journeys/support/giveServer'
import { phone } from '../journeys/support/phone'
import { useApplication } from '../journeys/support/useApplication'
import type { TestServer } from '../sample/server/testing/testServer'
import {
  awaitFirst,
  awaitInView,
  awaitVoice,
  isQuiet,
  openBarePage,
  pressFirst,
  pressForText,
} from './read/opening'
import { findBest } from './support/findBest'
import { report } from './support/report'

const ATTEMPTS = 3
const DELAY = 300
const TITLE = 'A Book of 100000 Words'

/** Of a phone on its way: 1.6 Mbit/s, and 150 ms to the server. */
const SLOW_LINE = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000 }

const application = useApplication()

interface Profile {
  page: Page
  server: TestServer
  bookId: string
}

async function createProfile(): Promise<Profile> {
  const page = await application.newPage()
  const server = await giveServer(page, application.address)
  const bookId = await server.call('addBook', { words: 100_000, chapters: 40, isListed: true })
  return { page, server, bookId }
}

/** The delay is the server's: a browser whose requests are intercepted uses no cache. */
async function openFromLibrary({ page, server }: Profile, delay: number): Promise<number> {
  await page.goto('about:blank')
  await page.goto(application.address)
  const cover = page.getByText(TITLE).first()
  await cover.waitFor()
  await page.waitForFunction(isQuiet)
  if (delay) await server.call('interfere', { address: '/server/', delay })
  const time = await cover.evaluate(pressForText)
  await server.call('takeBack', {})
  await page.waitForFunction(isQuiet)
  return time
}

interface Times {
  first: number
  known: number
}

async function openTwice(delay: number): Promise<Times> {
  const profile = await createProfile()
  const first = await openFromLibrary(profile, delay)
  const known = await openFromLibrary(profile, delay)
  await profile.page.context().close()
  return { first, known }
}

async function openBare(): Promise<number> {
  const { page, bookId } = await createProfile()
  await page.goto(`${application.address}server/healthcheck`)
  const time = await page.evaluate(openBarePage, bookId)
  await page.context().close()
  return time
}

test('a book opens in a few rounds to the server, and hardly later than a bare page', async () => {
  const best = { first: Infinity, known: Infinity, slowFirst: Infinity, slowKnown: Infinity, bare: Infinity }
  const keep = (times: Partial<typeof best>) => {
    for (const [name, time] of Object.entries(times)) {
      best[name as keyof typeof best] = Math.min(best[name as keyof typeof best], time)
    }
  }
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    keep({ bare: await openBare() })
    keep(await openTwice(0))
    const { first: slowFirst, known: slowKnown } = await openTwice(DELAY)
    keep({ slowFirst, slowKnown })
  }
  report([
    ['Rounds to the server before the first text', (best.slowFirst - best.first) / DELAY, 3.2],
    ['The same for a book that was open before', (best.slowKnown - best.known) / DELAY, 2.2],
    ['Time to the first text, against a bare page', best.first / best.bare, 2.5],
  ])
})

test('a link is followed to its place without the beginning of the book', async () => {
  const { page, bookId } = await createProfile()
  const ranges: { start: number; end: number }[] = []
  page.on('request', (request) => {
    if (!request.url().includes('/server/chunked/')) return
    const [start = 0, last = 0] = (request.headers()['range'] ?? '').match(/\d+/g)?.map(Number) ?? []
    ranges.push({ start, end: last + 1 })
  })
  await page.goto(`${application.address}#/${bookId}/?paraId=para_600`)
  const place = page.locator('#para_600')
  await place.waitFor()
  await page.waitForFunction(() => {
    const { top = -1 } = document.querySelector('#para_600')?.getBoundingClientRect() ?? {}
    return top >= 0 && top < innerHeight
  })
  const { start, offset } = await page.evaluate(async (id) => {
    const read = async (name: string) => (await fetch(`/server/files/${id}/${name}`)).json()
    const { map } = await read('publication.json')
    return (await read(map['index.json'])).para_600
  }, bookId)
  // What lies around the place follows it.
  const own = ranges.findIndex((range) => range.start <= start && range.end >= start + offset)
  const bytes = ranges.slice(0, own).reduce((sum, range) => sum + range.end - range.start, 0)
  report([['Bytes of other text before a linked place', own < 0 ? NaN : bytes, 0]])
  await page.context().close()
})

/** Somebody new follows a link. */
async function followLink(
  route: string,
  ...awaited: [wait: typeof awaitFirst, selector: string][]
): Promise<number[]> {
  const page = await application.newPage(phone)
  const session = await page.context().newCDPSession(page)
  await session.send('Network.emulateNetworkConditions', SLOW_LINE)
  await page.goto(application.address + route, { waitUntil: 'commit' })
  const times = await Promise.all(awaited.map(([wait, selector]) => page.evaluate(wait, selector)))
  await page.context().close()
  return times
}

test('a stranger on a slow line soon has his first page', async () => {
  report(
    await findBest(async () => {
      const [text = NaN, cover = NaN, press = NaN, voice = NaN] = await followLink(
        '#/the-tall-chair/',
        [awaitFirst, '.book-content-item'],
        [awaitFirst, '.meta-info .book-cover-container'],
        [pressFirst, '.meta-play-button'],
        [awaitVoice, 'audio'],
      )
      const [card = NaN, covers = NaN] = await followLink(
        '',
        [awaitFirst, '.library-item'],
        [awaitInView, '.library-item img'],
      )
      return [
        ['First text of a linked book on a slow line, in ms', text, 4400],
        ['Its cover', cover, 4600],
        ['"Play book" can be pressed', press, 4700],
        ['Its first word is heard', voice, 5200],
        ['First card of the library', card, 3400],
        ['All covers in view there', covers, 3400],
      ]
    }),
  )
})
