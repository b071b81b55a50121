import { gzipSync } from 'node:zlib'
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { chooseLanguage } from './support/chooseLanguage'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** Returns when and how the page has loaded the first file whose URL contains this text. */
const findLoadedFile = (page: Page, urlPart: string): Promise<PerformanceResourceTiming | undefined> =>
  page.evaluate((text) => {
    const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    return files.find(({ name }) => name.includes(text))?.toJSON() as PerformanceResourceTiming | undefined
  }, urlPart)

const getDirectionsAndLanguage = (page: Page) =>
  page.evaluate(() => [document.documentElement.dir, document.body.dir, document.documentElement.lang])

test('a new visitor sees the books of the library, and can change the language without a reload', async () => {
  const page = await application.open()
  const books = page.locator('.library-item')
  const book = books.filter({ hasText: 'The Tall Chair' }).first()
  const cover = book.locator('img')
  await cover.scrollIntoViewIfNeeded()
  await expect.poll(() => cover.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(192)
  expect(await books.count()).toBeGreaterThanOrEqual(35)

  const heading = page.getByRole('heading', { level: 1 })
  expect(await heading.innerText()).toBe('Library')
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  await chooseLanguage(page, 'Español')
  await expect.poll(() => heading.innerText()).toBe('Biblioteca')
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)
})

test('the first screen loads at most 256 KB of scripts, and the code of the reader follows later', async () => {
  const page = await application.newPage()
  // By default, browsers record only the first 250 files that a page loads.
  await page.addInitScript(() => performance.setResourceTimingBufferSize(1000))
  await page.goto(application.url)
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  const scriptUrls = await page.evaluate(() => {
    const firstScreen = performance.getEntriesByName('firstScreen')[0]?.startTime ?? Infinity
    return performance
      .getEntriesByType('resource')
      .filter(({ name, startTime }) => startTime < firstScreen && name.endsWith('.js'))
      .map(({ name }) => name)
  })
  const scripts = await Promise.all(scriptUrls.map(async (url) => (await fetch(url)).arrayBuffer()))
  const sizes = scripts.map((script) => gzipSync(script).length)
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeLessThanOrEqual(256 * 1024)

  // Returning users keep the libraries after an update. With the name of another script in it, this file would get a
  // new name whenever that script changes.
  const libraries = scripts[scriptUrls.findIndex((url) => url.includes('/libraries-'))]
  const imports = new TextDecoder().decode(libraries).match(/\.\/[\w-]+\.js/g)
  expect(imports, 'imports of the libraries').toEqual([expect.stringMatching('rolldown-runtime')])

  // The first screen has its own messages and does not need the file with all of them.
  expect(scriptUrls.filter((url) => url.includes('language.'))).toEqual([])

  /** Counts the requests that the browser could not answer from its cache. */
  const countTransfers = (path: string) =>
    page.evaluate((text) => {
      const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
      return files.filter(({ name, transferSize }) => name.includes(`/${text}`) && transferSize > 0).length
    }, path)
  // This image is one of the last files that the page loads.
  await expect.poll(() => countTransfers('picSearch')).toBe(1)
  expect(await countTransfers('icons-')).toBe(1)

  // The reader consists of a script and a stylesheet. The page loads them after the catalogue.
  await expect.poll(() => countTransfers('assets/SlugPage-')).toBe(2)
  const catalogue = await findLoadedFile(page, 'studyGuidesView')
  const reader = await findLoadedFile(page, 'assets/SlugPage-')
  expect(reader?.startTime).toBeGreaterThan(catalogue?.responseEnd ?? Infinity)
})

test.each([
  ['the text and cover of a linked book', '#/the-tall-chair/', '.book-content-item', '.webp'],
  ['the text and narration of a linked book', '#/the-tall-chair/', '.book-content-item', '.m4a'],
  ['the titles and covers of the library', '', '.library-item', '.webp'],
])('less urgent code is loaded after %s', async (_content, route, contentSelector, lastFileType) => {
  const page = await application.newPage()
  await page.route(`**/server/files/*/*${lastFileType}*`, async (fileRoute) => {
    await page.locator(contentSelector).first().waitFor()
    // If the less urgent code waited only for the text, it would start to load now, before this file.
    await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)))
    await fileRoute.continue()
  })
  await page.goto(application.url + route)
  await expect.poll(() => findLoadedFile(page, 'assets/Toaster-')).toBeDefined()
  const lastFile = await findLoadedFile(page, lastFileType)
  const toaster = await findLoadedFile(page, 'assets/Toaster-')
  expect(toaster?.startTime).toBeGreaterThan(lastFile?.responseEnd ?? Infinity)
})

test.each([
  ['library', ''],
  ['About page', '#/about/'],
])('the texts of the %s appear before the file with all messages has loaded', async (_page, route) => {
  const page = await application.newPage()
  // The request for all messages gets no response.
  await page.route(/assets\/language\./, () => {})
  await page.goto(application.url + route)
  await page.locator('h1').first().waitFor()
  // A missing message is shown as its key, such as "Library.title".
  expect(await page.locator('#application').innerText()).not.toMatch(/[a-z]\w*(\.[a-z]\w+)+/i)
})

test('the page has the language and writing direction that the user has chosen, not those of the browser', async () => {
  const arabicBrowser = await application.open('', { locale: 'ar-EG' })
  await arabicBrowser.getByRole('heading', { name: 'Library' }).waitFor()
  expect(await getDirectionsAndLanguage(arabicBrowser)).toEqual(['ltr', 'ltr', 'en'])

  const page = await application.open()
  await chooseLanguage(page, 'فارسى')
  await expect.poll(() => getDirectionsAndLanguage(page)).toEqual(['rtl', 'rtl', 'fa'])
  await page.locator('.category-filter-button[title="رمان‌ها"]').waitFor()
  await page.reload()
  await expect.poll(() => getDirectionsAndLanguage(page)).toEqual(['rtl', 'rtl', 'fa'])
  await chooseLanguage(page, 'English')
  await expect.poll(() => getDirectionsAndLanguage(page)).toEqual(['ltr', 'ltr', 'en'])
})

test('log messages that are sent to the server do not contain the access token from the URL', async () => {
  const page = await application.open()
  const logRequest = page.waitForRequest((request) => request.url().endsWith('/server/rest/message'))
  await page.goto(`${application.url}?again#/library/?access_token=s3cret&q=fox`)
  const body = (await logRequest).postData()
  expect(body).toContain('q=fox')
  expect(body).not.toContain('s3cret')
})

async function truncateResponse(route: Route): Promise<void> {
  const response = await route.fetch()
  await route.fulfill({ response, body: (await response.text()).slice(0, 2000) })
}

test.each<[string, RegExp, (route: Route) => Promise<void>]>([
  ['the code of the library', /LibraryPage.*\.js/, (route) => route.abort()],
  ['the main script', /index-.*\.js/, (route) => route.abort()],
  ['the end of the main script', /index-.*\.js/, truncateResponse],
])('if %s fails to load, the user sees an error and can try again', async (_file, url, loseFile) => {
  application.expectErrors('SyntaxError')
  const page = await application.newPage()
  await page.route(url, loseFile)
  await page.goto(application.url)
  await page.getByRole('heading', { name: 'Oops! Something went wrong.' }).waitFor()
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
})

test('in Safari, a page that was left while the main script was loading is loaded again after "Back"', async () => {
  const page = await application.newPage()
  const mainScript = /assets\/index-.*\.js/
  // The first request gets no response.
  await page.route(mainScript, () => {}, { times: 1 })
  const request = page.waitForRequest(mainScript)
  await page.goto(application.url, { waitUntil: 'commit' })
  await request
  // Other browsers do not keep such a page, so the test sends the event of Safari.
  await page.evaluate(() => {
    window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  })
  await page.getByRole('heading', { name: 'Library' }).waitFor()
})

test('the first stylesheet and the icons are loaded again after a failed request', async () => {
  const page = await application.newPage()
  for (const url of [/assets\/index-.*\.css/, /assets\/icons-.*\.svg/])
    await page.route(url, (route) => route.abort(), { times: 1 })
  await page.goto(application.url)
  const icon = page.locator('use[href$="#ico-menu"]').first()
  await expect.poll(() => icon.evaluate((use: SVGUseElement) => use.getBBox().width)).toBeGreaterThan(0)
  const listStylesheets = () => page.evaluate(() => [...document.styleSheets].map(({ href }) => href).join())
  await expect.poll(listStylesheets).toMatch(/\/index-/)
})

test('a message tells the user that the device is full', async () => {
  application.expectErrors(
    '[LibraryStoreService]',
    'indexed_db_went_bad',
    'The request was not accepted',
    'QuotaExceededError',
    'EXCEED_STORAGE_QUOTA',
  )
  const page = await application.newPage()
  const session = await page.context().newCDPSession(page)
  const { origin } = new URL(application.url)
  await session.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1000 })
  await page.goto(application.url)
  await page.getByText('Not enough space').waitFor()
})
