import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useApplication } from './support/useApplication'

const application = useApplication()

test('without a network the application opens as it was, also by the address of a page', async () => {
  const page = await application.open('', { serviceWorkers: 'allow' })
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await page.context().setOffline(true)

  await page.reload()
  await page.getByText('The Tall Chair').first().waitFor()
  const icon = page.locator('svg use').first()
  const sprite = await icon.evaluate((use) => new URL(use.getAttribute('href') ?? '', document.baseURI).href)
  expect(await page.evaluate(async (address) => (await fetch(address)).ok, sprite)).toBe(true)

  await page.goto(`${application.url}#/faq/`)
  const picture = page.locator('main img').first()
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0)

  await page.goto(`${application.url}search/?q=fox`)
  await expect.poll(() => page.url()).toContain('#/search/?q=fox')
  await page.goto(`${application.url}the-tall-chair/`)
  await page.getByText('the book was not downloaded').waitFor()
  await page.goto(`${application.url}library`)
  await page.getByText('The Tall Chair').first().waitFor()

  await page.context().setOffline(false)
  await page.goto(`${application.url}the-tall-chair/`)
  await expect.poll(() => page.url()).toContain('#/the-tall-chair/')

  const worker = page.context().serviceWorkers()[0]
  await worker?.evaluate(() => Object.assign(self, { fetch: async () => new Response('', { status: 503 }) }))
  await page.goto(application.url)
  await page.getByText('The Tall Chair').first().waitFor()
})

test.each<[string, (page: Page) => Promise<unknown>]>([
  ['the network is back', (page) => page.context().setOffline(false)],
  [
    'the page is loaded anew',
    (page) =>
      page
        .context()
        .setOffline(false)
        .then(() => page.reload()),
  ],
])('a book whose page was lost on the first visit opens when %s', async (_, goOn) => {
  const page = await application.newPage()
  await page.route(/assets\/(SlugPage|language\.)/, async (route) => {
    await page.context().setOffline(true)
    await route.abort()
  })
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.getByText('Sorry, you are offline').waitFor()
  await page.unrouteAll({ behavior: 'wait' })
  await goOn(page)
  await page.locator('#para_4').waitFor()
})
