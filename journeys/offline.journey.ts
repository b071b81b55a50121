import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useApplication } from './support/useApplication'

const application = useApplication()

test('the application opens offline, whichever of its pages the URL names', async () => {
  const page = await application.open('', { serviceWorkers: 'allow' })
  await page.waitForFunction(() => navigator.serviceWorker.controller)
  await page.context().setOffline(true)

  await page.reload()
  await page.getByText('The Tall Chair').first().waitFor()
  const icon = page.locator('svg use').first()
  const iconFileUrl = await icon.evaluate(
    (use) => new URL(use.getAttribute('href') ?? '', document.baseURI).href,
  )
  expect(await page.evaluate(async (url) => (await fetch(url)).ok, iconFileUrl)).toBe(true)

  await page.goto(`${application.url}#/faq/`)
  const image = page.locator('main img').first()
  await expect
    .poll(() => image.evaluate(({ naturalWidth }: HTMLImageElement) => naturalWidth))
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

  // The service worker also uses the stored files if the server is overloaded and responds with status 503.
  const serviceWorker = page.context().serviceWorkers()[0]
  await serviceWorker?.evaluate(() =>
    Object.assign(self, { fetch: async () => new Response('', { status: 503 }) }),
  )
  await page.goto(application.url)
  await page.getByText('The Tall Chair').first().waitFor()
})

test.each<[string, (page: Page) => Promise<unknown>]>([
  ['the device is online again', (page) => page.context().setOffline(false)],
  [
    'the user reloads the page',
    async (page) => {
      await page.context().setOffline(false)
      await page.reload()
    },
  ],
])(
  'if the code of the reader fails to load on the first visit, the book opens when %s',
  async (_event, goOnline) => {
    const page = await application.newPage()
    await page.route(/assets\/(SlugPage|language\.)/, async (route) => {
      await page.context().setOffline(true)
      await route.abort()
    })
    await page.goto(`${application.url}#/the-tall-chair/`)
    await page.getByText('Sorry, you are offline').waitFor()
    await page.unrouteAll({ behavior: 'wait' })
    await goOnline(page)
    await page.locator('#para_4').waitFor()
  },
)

test('if the code of a page cannot be loaded although the device is online, the page opens when the server responds again', async () => {
  const page = await application.open()
  await page.locator('.library-item').first().waitFor()
  await page.route(/assets\/AssessmentPage/, (route) => route.fulfill({ status: 502 }))
  await page.goto(`${application.url}#/assessment/`)
  await page.getByText('this page was not loaded before').waitFor()
  await page.unrouteAll({ behavior: 'wait' })
  await page.getByText('Start online test').waitFor()
})

test('if a cache still has an old build without the code of a page, the application does not load again and again', async () => {
  const page = await application.open()
  await page.locator('.library-item').first().waitFor()
  let documentCount = 0
  let scriptCount = 0
  await page.route(application.url, (route) => {
    const isDocument = route.request().isNavigationRequest()
    documentCount += Number(isDocument)
    return isDocument ? route.continue() : route.fulfill({ body: 'a newer build' })
  })
  await page.route(/assets\/AssessmentPage/, (route) => {
    scriptCount += 1
    return route.fulfill({ status: 404 })
  })
  await page.goto(`${application.url}#/assessment/`)
  await expect.poll(() => scriptCount).toBeGreaterThan(15)
  expect(documentCount).toBe(1)
})
