/*
 * Follows readers through the library: the order of the categories, languages, offline use,
 * scrolling, filters, and links between books, authors and genres. The helpers read titles and
 * positions from the page without waiting for a certain state, so the tests poll them after each
 * action that changes the library. Several tests first record a value, such as the titles or the
 * scroll position, then leave or disturb the library and compare. The last test checks the layout
 * at a list of window widths, in both writing directions.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { chooseLanguage } from './support/chooseLanguage'
import { countPlayingAudio } from './support/countPlayingAudio'
import { desktop } from './support/desktop'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** The widths of the window that are tested, in px. */
const widths = [320, 390, 768, 1280, 1281, 1440]

/**
 * The titles come in document order, so the first one belongs to the category at the top. The list
 * is empty while nothing is shown yet.
 */
const getCategoryTitles = (page: Page): Promise<string[]> =>
  page.locator('.category-title-text').allInnerTexts()
/**
 * Rounded, because browsers can report fractions of a pixel and the tests compare positions
 * exactly.
 */
const getScrollPosition = (page: Page): Promise<number> => page.evaluate(() => Math.round(scrollY))
const getCover = (page: Page, title: string) =>
  page.locator('.library-item').filter({ hasText: title }).first().locator('.book-image-box')
const goToLibrary = (page: Page) =>
  page.locator('.application-toolbar').getByRole('button', { name: 'Library' }).click()

/**
 * A string makes two boxes comparable with `toBe`, which would compare objects by identity.
 */
const getHighlightPosition = (page: Page): Promise<string> =>
  page
    .locator('.scrubber .highlighter')
    .evaluate((highlight) => JSON.stringify(highlight.getBoundingClientRect()))

/** Sets the attribute `data-was-empty` of the `<html>` element if the page ever says that there are no books. */
const watchForPlaceholder = (page: Page) =>
  page.addInitScript(() => {
    // The attribute is not removed again, so even a placeholder that is shown briefly can be
    // detected later.
    const checkPlaceholder = () => {
      if (document.querySelector('.library-placeholder')) document.documentElement.dataset.wasEmpty = 'true'
    }
    // Observes the whole document, because the script runs before the application has rendered
    // anything.
    new MutationObserver(checkPlaceholder).observe(document, { childList: true, subtree: true })
  })

test.each([
  ['phone', phone],
  ['desktop', desktop],
])(
  'a guest can play a book, change the language, and still see all books offline (%s)',
  async (_device, profile) => {
    const page = await application.newPage({ ...profile, serviceWorkers: 'allow' })
    // Has to be called before `goto`, since an init script has no effect on a page that is already
    // loaded.
    await watchForPlaceholder(page)
    await page.goto(application.url)
    await expect.poll(() => getCategoryTitles(page)).toContain('Children')
    // Nothing has been read yet, so "New" is at the top. After the book was played, "Recent" takes
    // that place.
    expect((await getCategoryTitles(page))[0]).toBe('New')
    expect(await page.locator('html').getAttribute('data-was-empty')).toBeNull()

    await getCover(page, 'The Tall Chair').click()
    await page.getByRole('button', { name: 'Play book' }).click()
    await page.locator('.scrubber .highlighter').waitFor()
    const position = await getHighlightPosition(page)
    await expect.poll(() => getHighlightPosition(page)).not.toBe(position)

    await goToLibrary(page)
    await expect.poll(async () => (await getCategoryTitles(page))[0]).toBe('Recent')
    expect(await countPlayingAudio(page)).toBe(0)
    // Playwright refuses to click if a locator matches several elements, so this also checks that
    // the row contains a single cover.
    await page.locator('.category-horizontal .book-image-box').click()
    await page.getByRole('heading', { name: 'The Tall Chair' }).first().waitFor()
    await goToLibrary(page)

    await chooseLanguage(page, 'فارسى')
    await expect.poll(async () => (await getCategoryTitles(page))[0]).toBe('اخیر')
    const icons = page.locator('.category-title-block svg')
    const windowCenter = profile.viewport.width / 2
    // Persian is written from right to left, so the icon of the first category must move to the
    // other half of the window. If that is 390 px wide, the limit is 195 px.
    expect((await icons.first().boundingBox())?.x).toBeGreaterThan(windowCenter)
    await chooseLanguage(page, 'English')
    await expect.poll(async () => (await getCategoryTitles(page))[0]).toBe('Recent')
    expect((await icons.first().boundingBox())?.x).toBeLessThan(windowCenter)

    // Until the service worker controls the page, requests bypass it, and the offline reload below
    // could not be answered.
    await page.waitForFunction(() => navigator.serviceWorker.controller)
    const titles = await getCategoryTitles(page)
    const offlineMessage = page.locator('.offline-bar')
    await page.context().setOffline(true)
    await offlineMessage.waitFor()
    // Losing the connection must not change what is already on the screen.
    expect(await getCategoryTitles(page)).toEqual(titles)
    await page.reload()
    // After an offline reload, the same categories appear in the same order, except for "New":
    // `['Recent', 'New', 'Children']` would become `['Recent', 'Children']`.
    await expect.poll(() => getCategoryTitles(page)).toEqual(titles.filter((title) => title !== 'New'))

    await page.context().setOffline(false)
    await expect.poll(() => offlineMessage.innerText()).toContain('restored')
    // This book was not opened before, so playing it shows that the application works normally
    // again.
    await getCover(page, 'The Weather Library').click()
    await page.getByRole('button', { name: 'Play book' }).click()
    await expect.poll(() => countPlayingAudio(page)).toBe(1)
  },
)

test('when the user returns from a book, the library has its previous scroll position', async () => {
  const page = await application.open('#/the-night-baker/')
  await page.getByRole('heading', { name: 'The Night Baker' }).first().waitFor()
  // Opens the library with "#/", because the button in the toolbar leads to another URL of it.
  await page.evaluate(() => void (location.hash = '#/'))
  await page.locator('.category-horizontal').waitFor()
  const book = getCover(page, 'The Bridge That Was Paid in Bread')
  await book.scrollIntoViewIfNeeded()
  const position = await getScrollPosition(page)
  // The position must be far from the top. Otherwise a library that simply opens at the top could
  // pass the test.
  expect(position).toBeGreaterThan(900)
  await book.click()
  await page.getByRole('heading', { name: 'The Bridge That Was Paid in Bread' }).first().waitFor()
  // This leads to another URL than "#/", so the position must be kept for the library as a whole
  // and not for one URL.
  await goToLibrary(page)
  await expect.poll(() => getScrollPosition(page)).toBe(position)
})

test('choosing a category scrolls to the top, and opened filters do not cover the books after scrolling', async () => {
  const page = await application.open('', { viewport: { width: 1366, height: 657 } })
  const filters = page.locator('.library-filters')
  const clickFilter = (name: string) => filters.getByRole('button', { name }).click()
  // The wheel event goes to the element under the mouse, so the mouse is moved over the books
  // first. `wheel` does not wait for the scrolling to end, hence the poll.
  const scrollDown = async () => {
    await page.mouse.move(600, 600)
    await page.mouse.wheel(0, 500)
    await expect.poll(() => getScrollPosition(page)).toBeGreaterThan(400)
  }
  await filters.getByRole('button', { name: 'show filters' }).waitFor()
  await scrollDown()
  await clickFilter('Novels')
  await page.getByRole('heading', { level: 1, name: 'Novels' }).waitFor()
  await clickFilter('Drama')
  // The second filter is added to the first one and does not replace it.
  await expect.poll(() => getCategoryTitles(page)).toEqual(['Novels', 'Drama'])
  await expect.poll(() => getScrollPosition(page)).toBe(0)
  // Scrolls down again, because a page that is already at the top could not show that the next
  // choice scrolls.
  await scrollDown()
  await clickFilter('Verse')
  await expect.poll(() => getScrollPosition(page)).toBe(0)

  // The position is relative to the window. The bottom edge therefore tells how much of the window
  // the filters cover: more than 300 px when opened, less than 100 px after scrolling.
  const getFiltersBottom = async () => {
    const box = await filters.boundingBox()
    return box!.y + box!.height
  }
  await scrollDown()
  await clickFilter('show filters')
  await expect.poll(getFiltersBottom).toBeGreaterThan(300)
  await scrollDown()
  await expect.poll(getFiltersBottom).toBeLessThan(100)
})

test('a quotation links to the books of its author, from where the user can return to the category', async () => {
  const page = await application.open('#/category/short-stories/', desktop)
  const heading = page.getByRole('heading', { level: 1 })
  const filter = page.getByPlaceholder('Filter by title or author')
  await filter.fill('no such book')
  await page.getByRole('status').filter({ hasText: 'No books found' }).waitFor()
  // The heading must stay although the filter matches no book.
  expect(await heading.innerText()).toBe('Short Stories')
  await filter.fill('')
  await page.locator('.category-quotes .author-link').first().click()
  await expect.poll(() => heading.innerText()).toContain('Casimir Thrale')
  await page.locator('.category-card').first().waitFor()
  await page.locator('.back-control-wrapper button').click()
  await expect.poll(() => heading.innerText()).toBe('Short Stories')
})

test.each(['Linnet Arkwell', 'Sea Stories'])(
  'an English book that was opened from the German library links to the English books of "%s"',
  async (name) => {
    const page = await application.open('#/library_de')
    // Makes sure that the German library is shown before the English book is opened from the
    // footer.
    await getCover(page, 'Das Fahrrad auf dem Dach').waitFor()
    await page.locator('.app-footer').getByText('The Tall Chair').click()
    await page.getByRole('link', { name, exact: true }).first().click()
    // The card of an English book shows that the link did not lead to the German books.
    await page.locator('.category-card').filter({ hasText: 'The Tall Chair' }).waitFor()
  },
)

test('a genre that has only German books opens even if the URL contains no language', async () => {
  const page = await application.open('#/genre/humor/')
  await page.locator('.category-card').filter({ hasText: 'Das Fahrrad auf dem Dach' }).waitFor()
})

test.each(['English', 'فارسى'])('in %s, the library is not wider than the window', async (language) => {
  const page = await application.open()
  await page.locator('.app-footer').waitFor()
  if (language !== 'English') {
    await chooseLanguage(page, language)
    // The direction changes together with the language. Measuring earlier would test the English
    // layout again.
    await expect.poll(() => page.locator('body').getAttribute('dir')).toBe('rtl')
  }
  for (const width of widths) {
    await page.setViewportSize({ width, height: 900 })
    // The number of px by which the content is wider than the visible area. Content of 1290 px in
    // an area of 1280 px gives 10, and the test fails.
    const getOverflow = () =>
      page.evaluate(() => document.documentElement.scrollWidth - document.documentElement.clientWidth)
    await expect.poll(getOverflow, { message: `${width} px` }).toBe(0)
  }
})
