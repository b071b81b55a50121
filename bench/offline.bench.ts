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
import { measureWithRetries } from './support/measureWithRetries'
import { checkLimits, type Figure } from './support/checkLimits'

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

/** Opens a page with a new user and its own back end. Guests can't save books. */
async function openAsNewUser(prepare: (server: TestServer) => Promise<unknown>): Promise<Visitor> {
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

const countStoredFiles = (page: Page) => page.evaluate(() => window.fileTracker.countStoredFiles())

/** Clicks "Save for offline" as soon as the text and the first audio files have loaded. */
async function startSaving(page: Page): Promise<void> {
  await page.waitForFunction(isNetworkIdle)
  await page.evaluate(() => window.fileTracker.resetStoredFiles())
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
  for (const url of ['/server/files/', '/server/chunked/']) {
    await server.call('intercept', { url, delay: DELAY })
  }
}

test('opening and playing a long saved book reads few files', async () => {
  const { page } = await openAsNewUser((server) => server.call('addBook', longBook))
  await saveLibrary(page)
  await page.reload()
  const opened = await page.waitForFunction(() => {
    const covers = [...document.querySelectorAll<HTMLImageElement>('.library-item img')].filter(
      (cover) => cover.getBoundingClientRect().top < innerHeight,
    )
    const areCoversLoaded = covers.every(({ complete, naturalWidth }) => complete && naturalWidth > 0)
    return (
      areCoversLoaded &&
      covers.some(({ src }) => src.startsWith('blob:')) &&
      window.fileTracker.consumeOpenedFiles()
    )
  })
  const filesForCovers = await opened.jsonValue()
  await page.getByText(longBook.title).first().scrollIntoViewIfNeeded()
  await page.evaluate(() => window.fileTracker.consumeOpenedFiles())
  await openFromCover(page, longBook.title)
  await page.locator('.meta-play-button').click()
  await waitForAudio(page)
  const filesForAudio = await page.evaluate(() => window.fileTracker.consumeOpenedFiles())
  const fileMaps =
    filesForCovers &&
    filesForCovers.filter((path) => {
      const [folder = '', name] = path.split('/')
      return name === 'publication.json' && !DEFAULT_BOOKS.includes(folder)
    })
  checkLimits([
    ['File maps read for the covers of the library', fileMaps ? fileMaps.length : NaN, 0],
    ['Files read between the click on the cover and the first spoken word', filesForAudio.length, 30],
  ])
  await page.context().close()
})

test('a download continues after a lost connection without fetching files again', async () => {
  const { page } = await openAsNewUser((server) => server.call('addBook', { ...longBook, words: 20_000 }))
  await openFromCover(page, longBook.title)
  await startSaving(page)
  for (let count = 0; count < DISCONNECTIONS; count += 1) {
    const before = await countStoredFiles(page)
    await expect.poll(() => countStoredFiles(page), { interval: 20 }).toBeGreaterThan(before + 10)
    await page.context().setOffline(true)
    await getDownloadButton(page, 'Paused').waitFor()
    await page.context().setOffline(false)
  }
  await getDownloadButton(page, 'Remove').waitFor()
  const repeated = await page.evaluate(() => window.fileTracker.countRepeatedDownloads())
  checkLimits([['Files fetched twice after ten lost connections', repeated, 0]])
  await page.context().close()
})

/** Returns the time from the click on the cover to the text, and from "Play book" to the first spoken word, in ms. */
async function measureOpeningAndPlaying(isDownloading: boolean): Promise<{ text: number; audio: number }> {
  const { page, server } = await openAsNewUser((newServer) => newServer.call('addBook', longBook))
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
  const clickTime = performance.now()
  await page.locator('.meta-play-button').click()
  await waitForAudio(page)
  const audio = performance.now() - clickTime
  await page.context().close()
  return { text, audio }
}

test('a book opens and plays nearly as fast while another one is downloaded', async () => {
  const withoutDownload = { text: Infinity, audio: Infinity }
  const duringDownload = { text: Infinity, audio: Infinity }
  for (let attempt = 0; attempt < ATTEMPTS; attempt += 1) {
    for (const best of [withoutDownload, duringDownload]) {
      const { text, audio } = await measureOpeningAndPlaying(best === duringDownload)
      best.text = Math.min(best.text, text)
      best.audio = Math.min(best.audio, audio)
    }
  }
  checkLimits([
    ['Time to the text during a download, relative to none', duringDownload.text / withoutDownload.text, 2],
    [
      'Time to the narration during a download, relative to none',
      duringDownload.audio / withoutDownload.audio,
      2,
    ],
  ])
})

describe.each([
  ['a saved book', true],
  ['a book from the server', false],
])('for %s, while another book is downloaded,', (_title, isSaved) => {
  /** Each attempt starts its own download, which takes longer than the measurement. */
  async function measureDuringDownload(measure: (page: Page) => Promise<Figure[]>): Promise<Figure[]> {
    const { page, server } = await openAsNewUser((newServer) => newServer.call('addBook', longBook))
    if (isSaved) {
      await openFromCover(page, NOVELLA)
      await startSaving(page)
      await getDownloadButton(page, 'Remove').waitFor()
    }
    await delayFiles(server)
    await resumeSaving(page, [longBook.id])
    await openFromCover(page, NOVELLA)
    await installReadingMeasures(page)
    await page.evaluate((id) => window.reading.waitForNarration(id), 'the-tall-chair')
    const figures = await measure(page)
    const queue = await page.evaluate(() => localStorage.getItem('downloadInfo_downloadInfo'))
    expect(queue).toContain(longBook.id)
    await page.context().close()
    return figures
  }

  test.each([
    [
      'the narration highlights each word without a delay',
      (page: Page) => measureHighlighting(page, 'highest'),
    ],
    ["the narrator's pauses are kept", measurePauses],
    [
      'the text scrolls without interruptions',
      // The first scroll is slower than later ones, with or without a download, so it runs again in the same page.
      (page: Page) => measureWithRetries(() => measureScrolling(page)),
    ],
  ])('%s', async (_title, measure) =>
    checkLimits(await measureWithRetries(() => measureDuringDownload(measure))),
  )
})
