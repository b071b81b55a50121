import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { startBackEndForPage } from './support/startBackEndForPage'
import { storeNightTheme } from './support/storeNightTheme'
import { useApplication } from './support/useApplication'

const application = useApplication()

const openFromLibrary = (page: Page, title: string) =>
  page.locator('.library-item', { hasText: title }).first().locator('img').first().click()

test('a book opens immediately, even if the user has just left another one that was still loading', async () => {
  const page = await application.newPage()
  const server = await startBackEndForPage(page, application.url)
  await server.call('intercept', { url: 'chunked/half-a-map', hold: true })
  await page.goto(application.url)
  await openFromLibrary(page, 'Half a Map')
  const loader = page.locator('.loader-wrapper')
  await loader.waitFor()
  await page.getByRole('heading', { name: 'Half a Map' }).waitFor()
  await page.goBack()

  await openFromLibrary(page, 'The Orchard Accounts')
  await page.locator('.book-content-item', { hasText: 'The year in which my uncle' }).waitFor()
  await loader.waitFor({ state: 'detached' })
})

test.each([
  ['the catalogue', 'studyGuidesView'],
  ['the file map of the book', 'the-tall-chair/publication.json'],
])(
  'a linked book opens even if the connection is lost for a moment while %s is loading',
  async (_file, urlPart) => {
    const page = await application.newPage()
    // The reader cannot start without these files, so the connection is lost after them.
    const codeLoaded = Promise.all(
      [/SlugPage-.*js/, /assets.language/].map((file) =>
        page.waitForEvent('requestfinished', (request) => file.test(request.url())),
      ),
    )
    const loseConnection = async (route: Route) => {
      await codeLoaded
      await page.context().setOffline(true)
      await route.abort('internetdisconnected')
    }
    await page.route(`**/*${urlPart}*`, loseConnection, { times: 1 })
    // The popup that would say that the book is missing cannot load, either.
    const popupFailure = page.waitForEvent('requestfailed', (request) =>
      request.url().includes('BookNotDownloadedPopup'),
    )
    await page.goto(`${application.url}#/the-tall-chair/`)
    await popupFailure
    await page.context().setOffline(false)
    await page.locator('#para_4', { hasText: 'page ninety-one' }).waitFor()
    await page.getByRole('button', { name: 'Play book' }).waitFor()
    await page.locator('.progress-toolbar').waitFor()
    // The book opens at the top, with its header.
    expect(await page.evaluate(() => scrollY)).toBe(0)
  },
)

test('the side panel opens even if the device goes offline soon after the text has appeared', async () => {
  const page = await application.newPage()
  const panelLoaded = Promise.all(
    [/ExtrasPopup-.*js/, /TableOfContentsTab-.*js/].map((file) =>
      page.waitForEvent('requestfinished', (request) => file.test(request.url())),
    ),
  )
  await page.goto(`${application.url}#/the-tall-chair/`)
  await panelLoaded
  await page.context().setOffline(true)
  await page.getByRole('button', { name: 'Table of contents' }).click()
  await page.locator('.extras-popup').getByText('A Cat Called Comma').waitFor()
})

test.each([
  ['a book has the background of the reading theme', '#/the-tall-chair/', 'night-theme-template'],
  ['the library has the usual background', '#/library/', undefined],
])('before the scripts have loaded, %s', async (_title, route, theme) => {
  const page = await application.newPage()
  await storeNightTheme(page)
  await page.route('**/assets/*.js', () => {})
  await page.goto(application.url + route, { waitUntil: 'commit' })
  await page.locator('.starting').waitFor({ state: 'attached' })
  expect(await page.evaluate(() => document.documentElement.dataset.opening)).toBe(theme)
})
