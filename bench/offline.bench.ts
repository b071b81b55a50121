import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { signInNewReader } from '../journeys/support/signInNewReader'
import { useApplication } from '../journeys/support/useApplication'
import { testServer, type TestServer } from '../sample/server/testing/testServer'
import { report } from './support/report'

const application = useApplication()
const CUTS = 10
/** Spoken so fast that the sound of a long book stays small. */
const PACE = 9000

/** Counts the files of the device that the page opens, by their names. */
const countOpenedFiles = (): void => {
  const opened: string[] = []
  const { getFile } = FileSystemFileHandle.prototype
  FileSystemFileHandle.prototype.getFile = function (...args) {
    opened.push(this.name)
    return getFile.apply(this, args)
  }
  Object.assign(window, { opened })
}

const takeOpenedFiles = (page: Page) =>
  page.evaluate(() => (window as unknown as { opened: string[] }).opened.splice(0))

/** Guests save nothing. */
async function signIn(): Promise<Page> {
  const page = await application.newPage()
  await page.addInitScript(countOpenedFiles)
  await signInNewReader(page, application.address)
  return page
}

/** On the common back-end, on which a user has his documents. */
const getServer = (): TestServer => testServer(new URL(application.address).origin, 'common')

/** Before the catalogue is loaded. */
const addBook = (server: TestServer, title: string, words: number): Promise<string> =>
  server.call('addBook', {
    id: `saved-${crypto.randomUUID()}`,
    title,
    words,
    chapters: 10,
    pace: PACE,
    isListed: true,
  })

async function open(page: Page, id: string): Promise<void> {
  await page.goto(`${application.address}#/${id}/`)
  await page.waitForFunction(
    () => document.querySelector<HTMLElement>('.book-scroll-block')?.dataset.readingArea,
  )
}

const button = (page: Page, label: string) => page.locator('.downloader-button', { hasText: label })

async function save(page: Page, id: string): Promise<void> {
  await open(page, id)
  await button(page, 'Save for offline').click()
  await button(page, 'Remove').waitFor()
}

test('a long saved book opens and speaks from a few files of the device', async () => {
  const id = await addBook(getServer(), 'A long saved book', 100_000)
  const page = await signIn()
  await save(page, id)
  await page.goto('about:blank')
  await page.goto(application.address)
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
  await page.waitForLoadState('networkidle')
  const maps = (await takeOpenedFiles(page)).filter((name) => name === 'publication.json')
  await open(page, id)
  await page.locator('.meta-play-button').click()
  await page.waitForFunction(() => [...document.querySelectorAll('audio')].some(({ paused }) => !paused))
  report([
    ['File maps read for the covers of the library', maps.length, 0],
    ['Files opened from the cover to the first sound', (await takeOpenedFiles(page)).length, 30],
  ])
  await page.context().close()
})

test('what was stored before the network went is not fetched again', async () => {
  const id = await addBook(getServer(), 'An often interrupted book', 20_000)
  const page = await signIn()
  await open(page, id)
  const fetched: string[] = []
  page.on('requestfinished', async (request) => {
    const isWhole = request.url().includes(`/files/${id}/`) && !request.url().includes('publication.json')
    if (isWhole && (await request.response())?.ok()) fetched.push(new URL(request.url()).pathname)
  })
  await button(page, 'Save for offline').click()
  for (let cut = 0; cut < CUTS; cut += 1) {
    const before = fetched.length
    await page.waitForFunction(() => document.querySelector('.downloader-progress, .theme--light'))
    while (fetched.length < before + 10 && !(await button(page, 'Remove').isVisible()))
      await page.waitForTimeout(20)
    await page.context().setOffline(true)
    await page.waitForTimeout(300)
    await page.context().setOffline(false)
  }
  await button(page, 'Remove').waitFor()
  // A file whose answer arrived as the network went may not have been stored.
  report([['Files fetched again after ten breaks', fetched.length - new Set(fetched).size, 0]])
  await page.context().close()
})
