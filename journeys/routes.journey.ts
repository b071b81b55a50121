import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { storeNightTheme } from './support/storeNightTheme'
import { useApplication } from './support/useApplication'

const application = useApplication()

const waitForLibrary = (page: Page) => page.getByText('The Tall Chair').first().waitFor()
/** Changes the route, as a user does who edits the URL of the open page. */
const goTo = (page: Page, route: string) => page.evaluate((hash) => void (location.hash = hash), route)

test('a link from the static pages, which search engines list, opens the book for a new user', async () => {
  const page = await application.open('#/?uri=/master/collection/the-tall-chair/&q=chair')
  await expect.poll(() => page.url()).toMatch(/#\/the-tall-chair\/$/)
  await page.getByRole('heading', { name: 'Page Ninety-One' }).first().waitFor()
})

test('a URL that the user enters in an open tab leads to its page, and "Back" returns from there', async () => {
  const page = await application.open()
  await waitForLibrary(page)
  for (const [enteredRoute, openedRoute] of [
    ['#/the-ferry-almanac', '#/collection/the-ferry-almanac/'],
    ['#/?uri=/master/the-tall-chair/&q=chair', '#/the-tall-chair/'],
  ] as const) {
    await goTo(page, '#/faq')
    await expect.poll(() => page.url()).toBe(`${application.url}#/faq/`)
    await goTo(page, enteredRoute)
    await expect.poll(() => page.url()).toBe(application.url + openedRoute)
  }
  await goTo(page, '#/the-ferry-almanac/')
  await page.getByText('A Handful of Sand').first().waitFor()
  await page.goBack()
  await page.getByRole('heading', { name: 'Page Ninety-One' }).first().waitFor()
})

test('"Back" does not reload a page that was opened with a link from the static pages', async () => {
  const page = await application.open('?uri=/master/the-tall-chair/#/library/')
  await waitForLibrary(page)
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  await goTo(page, '#/the-tall-chair/')
  await page.getByRole('heading', { name: 'Page Ninety-One' }).first().waitFor()
  await page.goBack()
  await waitForLibrary(page)
  expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)
})

test('if an account cannot be confirmed, the library opens, and the confirmation code is not logged', async () => {
  const page = await application.newPage()
  const logMessages: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/rest/message')) logMessages.push(request.postData() ?? '')
  })
  await page.route('**/rest/user/confirm*', (route) => route.abort())
  await page.goto(`${application.url}#/?taskConfirmationHashCode=s3cret`)
  await waitForLibrary(page)
  await expect.poll(() => logMessages.join()).toContain('could not be confirmed')
  // The URL keeps the code, so that the user can reload the page to try again.
  expect(page.url()).toContain('s3cret')
  expect(logMessages.join()).not.toContain('s3cret')
})

test('only the reader uses the night theme', async () => {
  const page = await application.newPage()
  await storeNightTheme(page)
  const getThemes = () =>
    page.evaluate(() => [
      document.body.classList.contains('night-theme-template'),
      document.querySelector('.v-application')?.classList.contains('v-theme--dark'),
    ])
  await page.goto(application.url)
  await waitForLibrary(page)
  expect(await getThemes()).toEqual([false, false])
  await goTo(page, '#/the-tall-chair/')
  await expect.poll(getThemes).toEqual([true, true])
  await page.reload()
  await expect.poll(getThemes).toEqual([true, true])
  await goTo(page, '#/library/')
  await expect.poll(getThemes).toEqual([false, false])
})

test('a page whose code fails to load shows a message and a link to the library', async () => {
  const page = await application.newPage()
  await page.route(/SlugPage.*\.js/, (route) => route.abort())
  await page.goto(application.url)
  await waitForLibrary(page)
  await goTo(page, '#/the-tall-chair/')
  await page.getByText('this page was not loaded before').waitFor()
  await page.getByRole('link', { name: 'Back to Library' }).click()
  await waitForLibrary(page)
})
