import type { Page } from 'playwright-core'
import { describe, expect, test } from 'vitest'
import { startBackEndForPage } from '../journeys/support/startBackEndForPage'
import { getStore } from '../journeys/support/getStore'
import { signInNewUser } from '../journeys/support/signInNewUser'
import { useApplication } from '../journeys/support/useApplication'
import type { TestServer } from '../sample/server/testing/getTestServer'
import { trackFiles } from './offline/trackFiles'
import { installReadingMeasures } from './read/installReadingMeasures'
import { isNetworkIdle } from './read/opening'
import { measureHighlighting, measureScrolling, measurePauses } from './read/readingFigures'
import { measureBest } from './support/measureBest'
import { report, type Figure } from './support/report'

const application = useApplication()
const DISCONNECTIONS = 10
const SAVED_BOOKS = 40
const ATTEMPTS = 3
/** The additional time for each file, in ms. */
const DELAY = 200
const NOVELLA = 'The Tall Chair'
/** The application downloads these books automatically after the first page has loaded. */
const DEFAULT_BOOKS = ['how-to-wash-a-walrus', 'das-fahrrad-auf-dem-dach']

/** The narration is very fast, so that its audio files are small. */
const longBook = {
  id: 'the-long-book',
  title: 'The Long Book',
  words: 100_000,
  chapters: 10,
  pace: 9000,
  isListed: true,
}

interface Visitor {
  page: Page
  server: TestServer
}

/** Opens a page with a new user and a server state of its own. Guests can't save books. */
async function openSignedIn(prepare: (server: TestServer) => Promise<unknown>): Promise<Visitor> {
  const page = await application.newPage()
  await page.addInitScript(trackFiles)
  const server = await startBackEndForPage(page, application.url)
  await prepare(server)
  await signInNewUser(page, application.url)
  return { page, server }
}

const waitForStableText = (page: Page) =>
  page.waitForFunction(() => document.querySelector<HTMLElement>('.book-scroll-block')?.dataset.readingArea)

const waitForAudio = (page: Page) =>
  page.waitForFunction(() =>
    [...document.querySelectorAll('audio')].some(({ paused, currentTime }) => !paused && currentTime > 0),
  )

async function openFromCover(page: Page, title: string): Promise<void> {
  await page.getByText(title).first().click()
  await waitForStableText(page)
}

const countStoredFiles = (page: Page) => page.evaluate(() => window.device.countStoredFiles())

/** Clicks "Save for offline" as soon as the text and the first audio files have loaded. */
async function startSaving(page: Page): Promise<void> {
  await page.waitForFunction(isNetworkIdle)
  await page.evaluate(() => window.device.resetStoredFiles())
  await getDownloadButton(page, 'Save for offline').click()
}

const getDownloadButton = (page: Page, label: string) =>
  page.locator('.downloader-button', { hasText: label })

/** Reloads the application with these books in its download queue, as if it had been closed during the download. */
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
    await getStore(page)
  ).evaluate(({ getters }) =>
    getters['LibraryStore/getLibrary'].flatMap(({ id, type }) => (type === 'Book' ? id : [])),
  )
  expect(ids.length).toBeGreaterThanOrEqual(SAVED_BOOKS)
  await resumeSaving(page, ids)
  const store = await getStore(page)
  const countSaved = () =>
    store.evaluate(
      ({ getters }, books) =>
        books.filter((id) => getters['LibraryStore/getPublicationById'](id)?.isContentDownloaded).length,
      ids,
    )
  await expect.poll(countSaved, { timeout: 300_000, interval: 500 }).toBe(ids.length)
}

async function delayFiles(server: TestServer): Promise<void> {
  for (const address of ['/server/files/', '/server/chunked/']) {
    await server.call('intercept', { url: address, delay: DELAY })
  }
}

test('a long saved book needs few files to open and play', async () => {
  const { page } = await openSignedIn((server) => server.call('addBook', longBook))
  await saveLibrary(page)
  await page.reload()
  const opened = await page.waitForFunction(() => {
    const covers = [...document.querySelectorAll<HTMLImageElement>('.library-item img')].filter(
      (cover) => cover.getBoundingClientRect().top < innerHeight,
    )
    const isDrawn = covers.every(({ complete, naturalWidth }) => complete && naturalWidth > 0)
    return isDrawn && covers.some(({ src }) => src.startsWith('blob:')) && window.device.takeOpenedFiles()
  })
  const filesForCovers = await opened.jsonValue()
  await page.getByText(longBook.title).first().scrollIntoViewIfNeeded()
  await page.evaluate(() => window.device.takeOpenedFiles())
  await openFromCover(page, longBook.title)
  await page.locator('.meta-play-button').click()
  await waitForAudio(page)
  const filesForAudio = await page.evaluate(() => window.device.takeOpenedFiles())
  const maps =
    filesForCovers &&
    filesForCovers.filter((path) => {
      const [folder = '', name] = path.split('/')
      return name === 'publication.json' && !DEFAULT_BOOKS.includes(folder)
    })
  report([
    ['File maps read for the covers of the library', maps ? maps.length : NaN, 0],
    ['Files read between the click on the cover and the first spoken word', filesForAudio.length, 30],
  ])
  await page.context().close()
})

test('a download continues after a lost connection without fetching files again', async () => {
  const { page } = await openSignedIn((server) => server.call('addBook', { ...longBook, words: 20_000 }))
  await openFromCover(page, longBook.title)
  await startSaving(page)
  for (let cut = 0; cut < DISCONNECTIONS; cut += 1) {
    const before = await countStoredFiles(page)
    await expect.poll(() => countStoredFiles(page), { interval: 20 }).toBeGreaterThan(before + 10)
    await page.context().setOffline(true)
    await getDownloadButton(page, 'Paused').waitFor()
    await page.context().setOffline(false)
  }
  await getDownloadButton(page, 'Remove').waitFor()
  const repeated = await page.evaluate(() => window.device.countRepeatedDownloads())
  report([['Files fetched twice after ten lost connections', repeated, 0]])
  await page.context().close()
})

/** Returns the time from the click on the cover to the text, and from "Play book" to the first spoken word, in ms. */
async function measureOpeningAndPlaying(isDownloading: boolean): Promise<{ text: number; sound: number }> {
  const { page, server } = await openSignedIn((room) => room.call('addBook', longBook))
  await openFromCover(page, longBook.title)
  await page.waitForFunction(isNetworkIdle)
  await delayFiles(server)
  if (isDownloading) {
    await startSaving(page)
    await expect.poll(() => countStoredFiles(page)).toBeGreaterThan(100)
  }
  await page.evaluate(() => void (location.hash = '#/library/'))
  const cover = page.getByText(NOVELLA).first()
  await cover.waitFor()
  const start = performance.now()
  await cover.click()
  await waitForStableText(page)
  const text = performance.now() - start
  const press = performance.now()
  await page.locator('.meta-play-button').click()
  await waitForAudio(page)
  const sound = performance.now() - press
  await page.context().close()
  return { text, sound }
}

test('a book opens and plays nearly as fast while another one is downloaded', async () => {
  const alone = { text: Infinity, sound: Infinity }
  const beside = { text: Infinity, sound: Infinity }
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    for (const best of [alone, beside]) {
      const { text, sound } = await measureOpeningAndPlaying(best === beside)
      best.text = Math.min(best.text, text)
      best.sound = Math.min(best.sound, sound)
    }
  }
  report([
    ['Time to the text during a download, relative to none', beside.text / alone.text, 2],
    ['Time to the narration during a download, relative to none', beside.sound / alone.sound, 2],
  ])
})

describe.each([
  ['a saved book', true],
  ['a book from the server', false],
])('%s, while another book is downloaded,', (_title, isSaved) => {
  /** Each attempt starts its own download, which takes longer than the measurement. */
  async function measureDuringDownload(measure: (page: Page) => Promise<Figure[]>): Promise<Figure[]> {
    const { page, server } = await openSignedIn((room) => room.call('addBook', longBook))
    if (isSaved) {
      await openFromCover(page, NOVELLA)
      await startSaving(page)
      await getDownloadButton(page, 'Remove').waitFor()
    }
    await delayFiles(server)
    await resumeSaving(page, [longBook.id])
    await openFromCover(page, NOVELLA)
    await page.evaluate(installReadingMeasures)
    await page.evaluate((id) => window.reading.waitForNarration(id), 'the-tall-chair')
    const figures = await measure(page)
    const queue = await page.evaluate(() => localStorage.getItem('downloadInfo_downloadInfo'))
    expect(queue).toContain(longBook.id)
    await page.context().close()
    return figures
  }

  test.each([
    ['highlights its words without a delay', (page: Page) => measureHighlighting(page, 'highest')],
    ["keeps the narrator's pauses", measurePauses],
    ['scrolls without interruptions', measureScrolling],
  ])('%s', async (_title, measure) => report(await measureBest(() => measureDuringDownload(measure))))
})
