import { gzipSync } from 'node:zlib'
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { chooseLanguage } from './support/chooseLanguage'
import { useApplication } from './support/useApplication'

const application = useApplication()

const getDirections = (page: Page) =>
  page.evaluate(() => [document.documentElement.dir, document.body.dir, document.documentElement.lang])

test('a visitor finds the sample library and reads the page in Spanish', async () => {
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

test('the first screen in English is light', async () => {
  const page = await application.newPage()
  // More is fetched than a browser notes by itself.
  await page.addInitScript(() => performance.setResourceTimingBufferSize(1000))
  await page.goto(application.url)
  await page.getByRole('heading', { name: 'Library' }).waitFor()
  const addresses = await page.evaluate(() => {
    const firstScreen = performance.getEntriesByName('firstScreen')[0]?.startTime ?? Infinity
    const fetched = performance
      .getEntriesByType('resource')
      .filter(({ startTime }) => startTime < firstScreen)
    return fetched.map(({ name }) => name).filter((address) => address.endsWith('.js'))
  })
  const scripts = await Promise.all(addresses.map(async (address) => (await fetch(address)).arrayBuffer()))
  const sizes = scripts.map((script) => gzipSync(script).length)
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBeLessThanOrEqual(256 * 1024)
  expect(addresses.filter((address) => address.includes('language.'))).toEqual([])

  const countTransfers = (file: string) =>
    page.evaluate((name) => {
      const fetched = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
      return fetched.filter((entry) => entry.name.includes(`/${name}`) && entry.transferSize > 0).length
    }, file)
  // One of the pictures that come last.
  await expect.poll(() => countTransfers('picSearch')).toBe(1)
  expect(await countTransfers('icons-')).toBe(1)

  // The books have the line to themselves until they are there.
  await expect.poll(() => countTransfers('assets/SlugPage-')).toBe(2)
  const [bookList, reader] = await page.evaluate(() => {
    const fetched = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    return ['studyGuidesView', 'assets/SlugPage-'].map((name) =>
      fetched.find((entry) => entry.name.includes(name)),
    )
  })
  expect(reader?.startTime).toBeGreaterThan(bookList?.responseEnd ?? Infinity)
})

test.each([
  ['the text of a linked book nor from its cover', '#/the-tall-chair/', '.book-content-item', '.webp'],
  ['the text of a linked book nor from its voice', '#/the-tall-chair/', '.book-content-item', '.m4a'],
  ['the titles of the library nor from its covers', '', '.library-item', '.webp'],
])('what can wait takes the line neither from %s', async (_, address, content, last) => {
  const page = await application.newPage()
  await page.route(`**/server/files/*/*${last}*`, async (route) => {
    await page.locator(content).first().waitFor()
    // Whoever waits for nothing else has begun by then.
    await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)))
    await route.continue()
  })
  await page.goto(application.url + address)
  const find = (name: string) =>
    page.evaluate((part) => {
      const fetched = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
      return fetched.find((entry) => entry.name.includes(part))?.toJSON() as PerformanceResourceTiming
    }, name)
  await expect.poll(() => find('assets/Toaster-')).toBeDefined()
  const [awaited, toaster] = [await find(last), await find('assets/Toaster-')]
  expect(toaster.startTime).toBeGreaterThan(awaited.responseEnd)
})

test.each(['', '#/about/'])('the first page brings its texts with it: "%s"', async (route) => {
  const page = await application.newPage()
  // The table of all texts is still on its way.
  await page.route(/assets\/language\./, () => {})
  await page.goto(application.url + route)
  await page.locator('h1').first().waitFor()
  // A text that is not there yet reads as its key.
  expect(await page.locator('#application').innerText()).not.toMatch(/[a-z]\w*(\.[a-z]\w+)+/i)
})

test('the page is written in the chosen language and in its direction', async () => {
  const arabicBrowser = await application.open('', { locale: 'ar-EG' })
  await arabicBrowser.getByRole('heading', { name: 'Library' }).waitFor()
  expect(await getDirections(arabicBrowser)).toEqual(['ltr', 'ltr', 'en'])

  const page = await application.open()
  await chooseLanguage(page, 'فارسى')
  await expect.poll(() => getDirections(page)).toEqual(['rtl', 'rtl', 'fa'])
  await page.locator('.category-filter-button[title="رمان‌ها"]').waitFor()
  await page.reload()
  await expect.poll(() => getDirections(page)).toEqual(['rtl', 'rtl', 'fa'])
  await chooseLanguage(page, 'English')
  await expect.poll(() => getDirections(page)).toEqual(['ltr', 'ltr', 'en'])
})

test('log messages reach the server without the secrets of an address', async () => {
  const page = await application.open()
  const shipped = page.waitForRequest((request) => request.url().endsWith('/server/rest/message'))
  await page.goto(`${application.url}?again#/library/?access_token=s3cret&q=fox`)
  const body = (await shipped).postData()
  expect(body).toContain('q=fox')
  expect(body).not.toContain('s3cret')
})

async function cutShort(route: Route): Promise<void> {
  const response = await route.fetch()
  await route.fulfill({ response, body: (await response.text()).slice(0, 2000) })
}

test.each<[string, RegExp, (route: Route) => Promise<void>]>([
  ['the page', /LibraryPage.*\.js/, (route) => route.abort()],
  ['the main script', /index-.*\.js/, (route) => route.abort()],
  ['the end of the main script', /index-.*\.js/, cutShort],
])('a start without %s says so and can be tried again', async (_, missing, fail) => {
  application.expectErrors('SyntaxError')
  const page = await application.newPage()
  await page.route(missing, fail)
  await page.goto(application.url)
  await page.getByRole('heading', { name: 'Oops! Something went wrong.' }).waitFor()
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByRole('heading', { name: 'Library' }).waitFor()
})

test('the first sheet and the icons come also when they were lost once', async () => {
  const page = await application.newPage()
  for (const file of [/assets\/index-.*\.css/, /assets\/icons-.*\.svg/])
    await page.route(file, (route) => route.abort(), { times: 1 })
  await page.goto(application.url)
  const icon = page.locator('use[href$="#ico-menu"]').first()
  await expect.poll(() => icon.evaluate((use: SVGUseElement) => use.getBBox().width)).toBeGreaterThan(0)
  const sheets = () => page.evaluate(() => [...document.styleSheets].map(({ href }) => href).join())
  await expect.poll(sheets).toMatch(/\/index-/)
})

test('whoever starts on a full device learns of it', async () => {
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
