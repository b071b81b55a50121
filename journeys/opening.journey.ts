import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { startBackEndForPage } from './support/startBackEndForPage'
import { storeNightTheme } from './support/storeNightTheme'
import { useApplication } from './support/useApplication'

const application = useApplication()

const openFromLibrary = (page: Page, title: string) =>
  page.locator('.library-item', { hasText: title }).first().locator('img').first().click()

test('whoever leaves a book before its text is there reads the next one at once', async () => {
  const page = await application.newPage()
  const server = await startBackEndForPage(page, application.url)
  await server.call('intercept', { url: 'chunked/half-a-map', hold: true })
  await page.goto(application.url)
  await openFromLibrary(page, 'Half a Map')
  const loadingLine = page.locator('.loader-wrapper')
  await loadingLine.waitFor()
  await page.getByRole('heading', { name: 'Half a Map' }).waitFor()
  await page.goBack()

  await openFromLibrary(page, 'The Orchard Accounts')
  await page.locator('.book-content-item', { hasText: 'The year in which my uncle' }).waitFor()
  await loadingLine.waitFor({ state: 'detached' })
})

test.each([
  ['the catalogue', 'studyGuidesView'],
  ['its list of files', 'the-tall-chair/publication.json'],
])('a first visit by a link into a book outlives a network that goes with %s', async (_, address) => {
  const page = await application.newPage()
  // Without its code there is no reader at all.
  const isCodeThere = Promise.all(
    [/SlugPage-.*js/, /assets.language/].map((file) =>
      page.waitForEvent('requestfinished', (request) => file.test(request.url())),
    ),
  )
  const loseNetwork = async (route: Route) => {
    await isCodeThere
    await page.context().setOffline(true)
    await route.abort('internetdisconnected')
  }
  await page.route(`**/*${address}*`, loseNetwork, { times: 1 })
  // Not even the message that the book did not come has come.
  const isMessageLost = page.waitForEvent('requestfailed', (request) =>
    request.url().includes('BookNotDownloadedPopup'),
  )
  await page.goto(`${application.url}#/the-tall-chair/`)
  await isMessageLost
  await page.context().setOffline(false)
  await page.locator('#para_4', { hasText: 'page ninety-one' }).waitFor()
  await page.getByRole('button', { name: 'Play book' }).waitFor()
  await page.locator('.progress-toolbar').waitFor()
  // The text begins below its cover.
  expect(await page.evaluate(() => scrollY)).toBe(0)
})

test('whoever loses the network soon after the first text still opens the side panel', async () => {
  const page = await application.newPage()
  const isPanelThere = Promise.all(
    [/ExtrasPopup-.*js/, /TableOfContentsTab-.*js/].map((file) =>
      page.waitForEvent('requestfinished', (request) => file.test(request.url())),
    ),
  )
  await page.goto(`${application.url}#/the-tall-chair/`)
  await isPanelThere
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
