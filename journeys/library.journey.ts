import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { chooseLanguage } from './support/chooseLanguage'
import { countPlayingAudio } from './support/countPlayingAudio'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

const widths = [320, 390, 768, 1280, 1281, 1440]

const getTitles = (page: Page): Promise<string[]> => page.locator('.category-title-text').allInnerTexts()
const getPlace = (page: Page): Promise<number> => page.evaluate(() => Math.round(scrollY))
const coverOf = (page: Page, name: string) =>
  page.locator('.library-item').filter({ hasText: name }).first().locator('.book-image-box')
const goToLibrary = (page: Page) =>
  page.locator('.application-toolbar').getByRole('button', { name: 'Library' }).click()

/** Where the mark of the spoken word stands. */
const getMark = (page: Page): Promise<string> =>
  page.locator('.scrubber .highlighter').evaluate((mark) => JSON.stringify(mark.getBoundingClientRect()))

/** From here on the page remembers whether it has ever said that there are no books. */
const followPlaceholder = (page: Page) =>
  page.addInitScript(() => {
    const look = () => {
      if (document.querySelector('.library-placeholder')) document.documentElement.dataset.wasEmpty = 'true'
    }
    new MutationObserver(look).observe(document, { childList: true, subtree: true })
  })

test.each([
  ['phone', phone],
  ['desktop', { viewport: { width: 1400, height: 900 } }],
])('a guest reads, comes back, and loses nothing with the network (%s)', async (_device, profile) => {
  const page = await application.newPage({ ...profile, serviceWorkers: 'allow' })
  await followPlaceholder(page)
  await page.goto(application.url)
  await expect.poll(() => getTitles(page)).toContain('Children')
  expect((await getTitles(page))[0]).toBe('New')
  expect(await page.locator('html').getAttribute('data-was-empty')).toBeNull()

  await coverOf(page, 'The Tall Chair').click()
  await page.getByRole('button', { name: 'Play book' }).click()
  await page.locator('.scrubber .highlighter').waitFor()
  const mark = await getMark(page)
  await expect.poll(() => getMark(page)).not.toBe(mark)

  await goToLibrary(page)
  await expect.poll(async () => (await getTitles(page))[0]).toBe('Recent')
  expect(await countPlayingAudio(page)).toBe(0)
  await page.locator('.category-horizontal .book-image-box').click()
  await page.getByRole('heading', { name: 'The Tall Chair' }).first().waitFor()
  await goToLibrary(page)

  await chooseLanguage(page, 'فارسى')
  await expect.poll(async () => (await getTitles(page))[0]).toBe('اخیر')
  const icons = page.locator('.category-title-block svg')
  const middle = profile.viewport.width / 2
  expect((await icons.first().boundingBox())?.x).toBeGreaterThan(middle)
  await chooseLanguage(page, 'English')
  await expect.poll(async () => (await getTitles(page))[0]).toBe('Recent')
  expect((await icons.first().boundingBox())?.x).toBeLessThan(middle)

  await page.waitForFunction(() => navigator.serviceWorker.controller)
  const online = await getTitles(page)
  const bar = page.locator('.offline-bar')
  await page.context().setOffline(true)
  await bar.waitFor()
  expect(await getTitles(page)).toEqual(online)
  await page.reload()
  await expect.poll(() => getTitles(page)).toEqual(online.filter((title) => title !== 'New'))

  await page.context().setOffline(false)
  await expect.poll(() => bar.innerText()).toContain('restored')
  await coverOf(page, 'The Weather Library').click()
  await page.getByRole('button', { name: 'Play book' }).click()
  await expect.poll(() => countPlayingAudio(page)).toBe(1)
})

test('who comes back from a book finds the library where it was', async () => {
  const page = await application.open('#/the-night-baker/')
  await page.getByRole('heading', { name: 'The Night Baker' }).first().waitFor()
  // Not the address that the toolbar leads back to.
  await page.evaluate(() => void (location.hash = '#/'))
  await page.locator('.category-horizontal').waitFor()
  const book = coverOf(page, 'The Bridge That Was Paid in Bread')
  await book.scrollIntoViewIfNeeded()
  const place = await getPlace(page)
  expect(place).toBeGreaterThan(900)
  await book.click()
  await page.getByRole('heading', { name: 'The Bridge That Was Paid in Bread' }).first().waitFor()
  await goToLibrary(page)
  await expect.poll(() => getPlace(page)).toBe(place)
})

test('chosen categories are read from the top, and the open filter leaves them in sight', async () => {
  const page = await application.open('', { viewport: { width: 1366, height: 657 } })
  const filters = page.locator('.library-filters')
  const choose = (name: string) => filters.getByRole('button', { name }).click()
  const scrollDown = async () => {
    await page.mouse.move(600, 600)
    await page.mouse.wheel(0, 500)
    await expect.poll(() => getPlace(page)).toBeGreaterThan(400)
  }
  await filters.getByRole('button', { name: 'show filters' }).waitFor()
  await scrollDown()
  await choose('Novels')
  await page.getByRole('heading', { level: 1, name: 'Novels' }).waitFor()
  await choose('Drama')
  await expect.poll(() => getTitles(page)).toEqual(['Novels', 'Drama'])
  await expect.poll(() => getPlace(page)).toBe(0)
  await scrollDown()
  await choose('Verse')
  await expect.poll(() => getPlace(page)).toBe(0)

  const getEnd = async () => {
    const box = await filters.boundingBox()
    return box!.y + box!.height
  }
  await scrollDown()
  await choose('show filters')
  await expect.poll(getEnd).toBeGreaterThan(300)
  await scrollDown()
  await expect.poll(getEnd).toBeLessThan(100)
})

test('the author of a quotation leads to his books, and the way back to the same category', async () => {
  const page = await application.open('#/category/short-stories/', { viewport: { width: 1400, height: 900 } })
  const heading = page.getByRole('heading', { level: 1 })
  const filter = page.getByPlaceholder('Filter by title or author')
  await filter.fill('no such book')
  await page.getByRole('status').filter({ hasText: 'No books found' }).waitFor()
  expect(await heading.innerText()).toBe('Short Stories')
  await filter.fill('')
  await page.locator('.category-quotes .author-link').first().click()
  await expect.poll(() => heading.innerText()).toContain('Casimir Thrale')
  await page.locator('.category-card').first().waitFor()
  await page.locator('.back-control-wrapper button').click()
  await expect.poll(() => heading.innerText()).toBe('Short Stories')
})

test.each(['Linnet Arkwell', 'Sea Stories'])(
  'in the German library, an English book leads to all of %s',
  async (name) => {
    const page = await application.open('#/library_de')
    await coverOf(page, 'Das Fahrrad auf dem Dach').waitFor()
    await page.locator('.app-footer').getByText('The Tall Chair').click()
    await page.getByRole('link', { name, exact: true }).first().click()
    await page.locator('.category-card').filter({ hasText: 'The Tall Chair' }).waitFor()
  },
)

test('a German genre is found by its name alone', async () => {
  const page = await application.open('#/genre/humor/')
  await page.locator('.category-card').filter({ hasText: 'Das Fahrrad auf dem Dach' }).waitFor()
})

test.each(['English', 'فارسى'])('in %s nothing is wider than the window', async (language) => {
  const page = await application.open()
  await page.locator('.app-footer').waitFor()
  if (language !== 'English') {
    await chooseLanguage(page, language)
    await expect.poll(() => page.locator('body').getAttribute('dir')).toBe('rtl')
  }
  for (const width of widths) {
    await page.setViewportSize({ width, height: 900 })
    const surplus = () =>
      page.evaluate(() => document.documentElement.scrollWidth - document.documentElement.clientWidth)
    await expect.poll(surplus, { message: `${width} px` }).toBe(0)
  }
})
