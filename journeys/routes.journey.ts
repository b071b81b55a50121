import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { storeNightTheme } from './support/storeNightTheme'
import { useApplication } from './support/useApplication'

const application = useApplication()

const showsLibrary = (page: Page) => page.getByText('The Tall Chair').first().waitFor()
const goTo = (page: Page, address: string) => page.evaluate((hash) => void (location.hash = hash), address)

test('a link of the static pages opens its book for somebody new', async () => {
  const page = await application.open('#/?uri=/master/collection/the-tall-chair/&q=chair')
  await expect.poll(() => page.url()).toMatch(/#\/the-tall-chair\/$/)
  await page.getByRole('heading', { name: 'Page Ninety-One' }).first().waitFor()
})

test('an address in an open tab leads where it would in a new one, and Back leads back', async () => {
  const page = await application.open()
  await showsLibrary(page)
  for (const [typed, reached] of [
    ['#/the-ferry-almanac', '#/collection/the-ferry-almanac/'],
    ['#/?uri=/master/the-tall-chair/&q=chair', '#/the-tall-chair/'],
  ] as const) {
    await goTo(page, '#/faq')
    await expect.poll(() => page.url()).toBe(`${application.url}#/faq/`)
    await goTo(page, typed)
    await expect.poll(() => page.url()).toBe(application.url + reached)
  }
  await goTo(page, '#/the-ferry-almanac/')
  await page.getByText('A Handful of Sand').first().waitFor()
  await page.goBack()
  await page.getByRole('heading', { name: 'Page Ninety-One' }).first().waitFor()
})

test('Back changes only the route, also where the page was opened by a link', async () => {
  const page = await application.open('?uri=/master/the-tall-chair/#/library/')
  await showsLibrary(page)
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  await goTo(page, '#/the-tall-chair/')
  await page.getByRole('heading', { name: 'Page Ninety-One' }).first().waitFor()
  await page.goBack()
  await showsLibrary(page)
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)
})

test('a confirmation that fails leads to the library, and its code is told to nobody', async () => {
  const page = await application.newPage()
  const logged: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/rest/message')) logged.push(request.postData() ?? '')
  })
  await page.route('**/rest/user/confirm*', (route) => route.abort())
  await page.goto(`${application.url}#/?taskConfirmationHashCode=s3cret`)
  await showsLibrary(page)
  await expect.poll(() => logged.join()).toContain('could not be confirmed')
  // For another try.
  expect(page.url()).toContain('s3cret')
  expect(logged.join()).not.toContain('s3cret')
})

test('the night theme is for the reader alone', async () => {
  const page = await application.newPage()
  await storeNightTheme(page)
  const getThemes = () =>
    page.evaluate(() => [
      document.body.classList.contains('night-theme-template'),
      document.querySelector('.v-application')?.classList.contains('v-theme--dark'),
    ])
  await page.goto(application.url)
  await showsLibrary(page)
  expect(await getThemes()).toEqual([false, false])
  await goTo(page, '#/the-tall-chair/')
  await expect.poll(getThemes).toEqual([true, true])
  await page.reload()
  await expect.poll(getThemes).toEqual([true, true])
  await goTo(page, '#/library/')
  await expect.poll(getThemes).toEqual([false, false])
})

test('a page whose code does not come says so and leads back', async () => {
  const page = await application.newPage()
  await page.route(/SlugPage.*\.js/, (route) => route.abort())
  await page.goto(application.url)
  await showsLibrary(page)
  await goTo(page, '#/the-tall-chair/')
  await page.getByText('this page was not loaded before').waitFor()
  await page.getByRole('link', { name: 'Back to Library' }).click()
  await showsLibrary(page)
})
