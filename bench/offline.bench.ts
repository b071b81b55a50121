import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { giveServer } from '../journeys/support/giveServer'
import { openStore } from '../journeys/support/openStore'
import { signInNewReader } from '../journeys/support/signInNewReader'
import { useApplication } from '../journeys/support/useApplication'
import type { TestServer } from '../sample/server/testing/testServer'
import { watchDevice } from './offline/watchDevice'
import { installReadingMeasures } from './read/installReadingMeasures'
import { isQuiet } from './read/opening'
import { measureDelays, measureScrolling, measureSteps } from './read/readingFigures'
import { findBest } from './support/findBest'
import { report, type Figure } from './support/report'

const application = useApplication()
const CUTS = 10
const SAVED_BOOKS = 40
const ATTEMPTS = 3
/** In ms, for every file. */
const DELAY = 200
const NOVELLA = 'The Tall Chair'
/** The application looks after them by itself once the first page stands, beside the covers. */
const DEFAULT_WORKS = ['how-to-wash-a-walrus', 'das-fahrrad-auf-dem-dach']

/** Spoken so fast that its sound stays small. */
const longBook = {
  id: 'the-long-book',
  title: 'The Long Book',
  words: 100_000,
  chapters: 10,
  pace: 9000,
  isListed: true,
}

interface Reader {
  page: Page
  server: TestServer
}

/** Guests save nothing. */
async function signIn(prepare: (server: TestServer) => Promise<unknown>): Promise<Reader> {
  const page = await application.newPage()
  await page.addInitScript(watchDevice)
  const server = await giveServer(page, application.address)
  await prepare(server)
  await signInNewReader(page, application.address)
  return { page, server }
}

const awaitStableText = (page: Page) =>
  page.waitForFunction(() => document.querySelector<HTMLElement>('.book-scroll-block')?.dataset.readingArea)

const awaitSound = (page: Page) =>
  page.waitForFunction(() =>
    [...document.querySelectorAll('audio')].some(({ paused, currentTime }) => !paused && currentTime > 0),
  )

async function openFromCover(page: Page, title: string): Promise<void> {
  await page.getByText(title).first().click()
  await awaitStableText(page)
}

const countStored = (page: Page) => page.evaluate(() => window.device.countStored())

/** When its text and the first sounds have come by themselves. */
async function pressSave(page: Page): Promise<void> {
  await page.waitForFunction(isQuiet)
  await page.evaluate(() => window.device.beginStoring())
  await control(page, 'Save for offline').click()
}

const control = (page: Page, label: string) => page.locator('.downloader-button', { hasText: label })

/** As if the application had been closed right after the presses on "Save for offline". */
async function resumeSaving(page: Page, ids: string[]): Promise<void> {
  await page.evaluate((wanted) => {
    const queue = wanted.map((publicationId) => ({ publicationId }))
    localStorage.setItem('downloadInfo_downloadInfo', JSON.stringify({ $groupName: 'downloadInfo', queue }))
    location.hash = '#/library/'
  }, ids)
  await page.reload()
}

async function saveLibrary(page: Page): Promise<void> {
  const ids = await (
    await openStore(page)
  ).evaluate(({ getters }) =>
    getters['LibraryStore/getLibrary'].flatMap(({ id, type }) => (type === 'Book' ? id : [])),
  )
  expect(ids.length).toBeGreaterThanOrEqual(SAVED_BOOKS)
  await resumeSaving(page, ids)
  const store = await openStore(page)
  const countSaved = () =>
    store.evaluate(
      ({ getters }, books) =>
        books.filter((id) => getters['LibraryStore/getPublicationById'](id)?.isContentDownloaded).length,
      ids,
    )
  await expect.poll(countSaved, { timeout: 300_000, interval: 500 }).toBe(ids.length)
}

async function slowDown(server: TestServer): Promise<void> {
  for (const address of ['/server/files/', '/server/chunked/']) {
    await server.call('interfere', { address, delay: DELAY })
  }
}

test('a long saved book opens and speaks from a few files of the device', async () => {
  const { page } = await signIn((server) => server.call('addBook', longBook))
  await saveLibrary(page)
  await page.reload()
  const opened = await page.waitForFunction(() => {
    const covers = [...document.querySelectorAll<HTMLImageElement>('.library-item img')].filter(
      (cover) => cover.getBoundingClientRect().top < innerHeight,
    )
    const isDrawn = covers.every(({ complete, naturalWidth }) => complete && naturalWidth > 0)
    return isDrawn && covers.some(({ src }) => src.startsWith('blob:')) && window.device.takeOpened()
  })
  const forCovers = await opened.jsonValue()
  await page.getByText(longBook.title).first().scrollIntoViewIfNeeded()
  await page.evaluate(() => window.device.takeOpened())
  await openFromCover(page, longBook.title)
  await page.locator('.meta-play-button').click()
  await awaitSound(page)
  const forSound = await page.evaluate(() => window.device.takeOpened())
  const maps =
    forCovers &&
    forCovers.filter((path) => {
      const [folder = '', name] = path.split('/')
      return name === 'publication.json' && !DEFAULT_WORKS.includes(folder)
    })
  report([
    ['File maps read for the covers of the library', maps ? maps.length : NaN, 0],
    ['Files opened from the cover to the first sound', forSound.length, 30],
  ])
  await page.context().close()
})

test('what was stored before the network went is not fetched again', async () => {
  const { page } = await signIn((server) => server.call('addBook', { ...longBook, words: 20_000 }))
  await openFromCover(page, longBook.title)
  await pressSave(page)
  for (let cut = 0; cut < CUTS; cut += 1) {
    const before = await countStored(page)
    await expect.poll(() => countStored(page), { interval: 20 }).toBeGreaterThan(before + 10)
    await page.context().setOffline(true)
    await control(page, 'Paused').waitFor()
    await page.context().setOffline(false)
  }
  await control(page, 'Remove').waitFor()
  const repeated = await page.evaluate(() => window.device.countRepeated())
  report([['Files fetched again after ten breaks', repeated, 0]])
  await page.context().close()
})

/** In ms: from the cover to the text, and from the press on "Play book" to the voice. */
async function openBeside(isDownloading: boolean): Promise<{ text: number; sound: number }> {
  const { page, server } = await signIn((room) => room.call('addBook', longBook))
  await openFromCover(page, longBook.title)
  await page.waitForFunction(isQuiet)
  await slowDown(server)
  if (isDownloading) {
    await pressSave(page)
    await expect.poll(() => countStored(page)).toBeGreaterThan(100)
  }
  await page.evaluate(() => void (location.hash = '#/library/'))
  const cover = page.getByText(NOVELLA).first()
  await cover.waitFor()
  const start = performance.now()
  await cover.click()
  await awaitStableText(page)
  const text = performance.now() - start
  const press = performance.now()
  await page.locator('.meta-play-button').click()
  await awaitSound(page)
  const sound = performance.now() - press
  await page.context().close()
  return { text, sound }
}

test('a book opens and speaks nearly as soon while another one downloads', async () => {
  const alone = { text: Infinity, sound: Infinity }
  const beside = { text: Infinity, sound: Infinity }
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    for (const best of [alone, beside]) {
      const { text, sound } = await openBeside(best === beside)
      best.text = Math.min(best.text, text)
      best.sound = Math.min(best.sound, sound)
    }
  }
  report([
    ['Time to the text beside a download, against none', beside.text / alone.text, 2],
    ['Time to the sound beside a download, against none', beside.sound / alone.sound, 2],
  ])
})

describe.each([
  ['a saved book', true],
  ['a book from the server', false],
])('%s, while another one downloads,', (_, isSaved) => {
  /** Each attempt has a download of its own, which outlasts it. */
  async function measureBeside(measure: (page: Page) => Promise<Figure[]>): Promise<Figure[]> {
    const { page, server } = await signIn((room) => room.call('addBook', longBook))
    if (isSaved) {
      await openFromCover(page, NOVELLA)
      await pressSave(page)
      await control(page, 'Remove').waitFor()
    }
    await slowDown(server)
    await resumeSaving(page, [longBook.id])
    await openFromCover(page, NOVELLA)
    await page.evaluate(installReadingMeasures)
    await page.evaluate((id) => window.reading.awaitNarration(id), 'the-tall-chair')
    const figures = await measure(page)
    const queue = await page.evaluate(() => localStorage.getItem('downloadInfo_downloadInfo'))
    expect(queue).toContain(longBook.id)
    await page.context().close()
    return figures
  }

  test.each([
    ['lights its words in time', (page: Page) => measureDelays(page, 'highest')],
    ["keeps the narrator's pauses", measureSteps],
    ['scrolls without a halt', measureScrolling],
  ])('%s', async (_name, measure) => report(await findBest(() => measureBeside(measure))))
})
