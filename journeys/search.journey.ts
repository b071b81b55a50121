import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { desktop } from './support/desktop'
import { phone } from './support/phone'
import { touchscreen } from './support/touchscreen'
import { useApplication } from './support/useApplication'

const application = useApplication()

/** The element with the number of the current match and the number of all matches, such as "2/5". */
const getMatchNumber = (page: Page) => page.locator('.result-nav-curr')
const getSearchField = (page: Page) => page.locator('input[name=searchInput]')
const getStatus = (page: Page) => page.locator('.search-top-information [role=status]')
/** Returns the matches that are highlighted in the text of the book. */
const readHighlightedMatches = (page: Page) => page.locator('.search-req').allInnerTexts()
const getFoundBook = (page: Page, title: string) => page.locator('.found-book').filter({ hasText: title })
const isMatchVisible = (page: Page, text: string) =>
  page
    .locator('.search-req', { hasText: text })
    .first()
    .evaluate(
      (match) =>
        match.getBoundingClientRect().top > 100 && match.getBoundingClientRect().bottom < innerHeight,
    )

test.each([
  ['touchscreen', touchscreen],
  ['desktop', desktop],
])(
  'a search result opens its book at the match, and the user can return to the results (%s)',
  async (_device, profile) => {
    const page = await application.open('#/search/', profile)
    const searchUrls: string[] = []
    page.on('request', (request) => {
      if (request.url().includes('searchText')) searchUrls.push(request.url())
    })
    await getSearchField(page).pressSequentially('umbrellas')
    await expect.poll(() => getStatus(page).innerText()).toBe('Passages: 8, books: 4')
    expect(searchUrls.filter((url) => url.includes('umbrella'))).toHaveLength(1)
    // The list of results scrolls, but the page does not, so the list must end within the window.
    const results = await page.locator('.search-results').boundingBox()
    expect((results?.y ?? 0) + (results?.height ?? 0)).toBeLessThanOrEqual(profile.viewport.height)

    await getFoundBook(page, 'The Weather Library').locator('.found-passage').click()
    await expect.poll(() => readHighlightedMatches(page)).toEqual(['umbrella,'])
    expect(await isMatchVisible(page, 'umbrella,')).toBe(true)

    const requestCount = searchUrls.length
    await page.locator('.back-icon').click()
    await getFoundBook(page, 'Eleven Umbrellas').waitFor()
    expect(searchUrls).toHaveLength(requestCount)
    await getFoundBook(page, 'Eleven Umbrellas').locator('.found-passage').nth(1).click()
    await expect.poll(() => getMatchNumber(page).innerText()).toBe('2/5')
    await page.locator('.result-nav-next').click()
    await expect.poll(() => getMatchNumber(page).innerText()).toBe('3/5')
  },
)

test('the search inside a book goes from match to match, and closing it removes the highlights', async () => {
  const page = await application.open('#/the-tall-chair/', desktop)
  await page.locator('.search-inside-book-wrapper button').click()
  await getSearchField(page).fill('herring')
  await expect.poll(() => getMatchNumber(page).innerText()).toBe('1/6')
  await getSearchField(page).fill('climbing')
  await expect.poll(() => getMatchNumber(page).innerText()).toBe('1/7')
  await page.locator('.result-nav-next').click()
  await page.locator('.result-nav-next').click()
  await expect.poll(() => getMatchNumber(page).innerText()).toBe('3/7')
  await expect.poll(() => isMatchVisible(page, 'climb')).toBe(true)
  await page.locator('.close-icon').click()
  await expect.poll(() => readHighlightedMatches(page)).toEqual([])

  // The button leads to a position in this book, so it must disappear with the book.
  const backButton = page.getByText('Back to last reading position before search')
  await backButton.waitFor()
  await page.evaluate(() => void (location.hash = '/the-two-bowls/'))
  await backButton.waitFor({ state: 'detached' })
})

test('on a phone, "Back" closes the search but not the book', async () => {
  const page = await application.open('', phone)
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('.search-inside-book-wrapper button').tap()
  await getSearchField(page).fill('climbing')
  await expect.poll(() => getMatchNumber(page).innerText()).toBe('1/7')
  await page.goBack()
  await getMatchNumber(page).waitFor({ state: 'detached' })
  // The browser has gone back, and the application undoes that.
  await expect.poll(() => page.url()).toContain('the-tall-chair')
})

test('a message says that a search needs at least three letters', async () => {
  const page = await application.open('#/search/')
  await getSearchField(page).pressSequentially('he')
  await expect.poll(() => getStatus(page).innerText()).toContain('three letters')
  await getSearchField(page).pressSequentially('rring')
  await expect.poll(() => getStatus(page).innerText()).toBe('Passages: 6, books: 1')
})

test('a search that is started offline continues when the device is online again', async () => {
  const page = await application.open('#/search/')
  await getSearchField(page).fill('umbrellas')
  await getFoundBook(page, 'Eleven Umbrellas').waitFor()
  await page.context().setOffline(true)
  await getSearchField(page).fill('all right')
  await expect.poll(() => getStatus(page).innerText()).toContain('No internet connection')
  expect(await getFoundBook(page, 'Eleven Umbrellas').count()).toBe(1)
  await page.context().setOffline(false)
  await expect.poll(() => getStatus(page).innerText()).toBe('Passages: 4, books: 3')
})

test('if the code of the search has failed to load, the search works when the user opens it again', async () => {
  const page = await application.newPage()
  await page.route(/searchPlugin.*\.js/, (route) => route.abort())
  await page.goto(`${application.url}#/search/`)
  const failureMessage = page.getByText('No internet connection')
  await failureMessage.waitFor()
  await page.unrouteAll({ behavior: 'wait' })
  await page.goto(`${application.url}#/library/`)
  await failureMessage.waitFor({ state: 'detached' })
  await page.goBack()
  await getSearchField(page).waitFor()
})

test('the code of the search is loaded when the user first moves the mouse, and only once', async () => {
  const page = await application.newPage()
  const scriptUrls: string[] = []
  page.on('request', (request) => {
    if (request.url().includes('searchPlugin') && request.url().endsWith('.js'))
      scriptUrls.push(request.url())
  })
  await page.goto(application.url)
  await page.locator('.app-footer').waitFor({ state: 'attached' })
  expect(scriptUrls).toEqual([])
  await expect
    .poll(async () => {
      await page.mouse.move(100, 100 + Math.random() * 100)
      return scriptUrls.length
    })
    .toBe(1)
  await page.goto(`${application.url}#/search/`)
  await getSearchField(page).waitFor()
  expect(scriptUrls).toHaveLength(1)
})

test('a search ignores accents, upper case and word endings, and highlights the words as they are written in the book', async () => {
  const page = await application.open('#/search/', desktop)
  for (const [text, resultStatus, matches] of [
    ['creme caramel', 'Passages: 1, books: 1', ['Crème', 'Caramel']],
    ['ليمون', 'Passages: 4, books: 1', ['ليمون.']],
    ['ЛОДКИ', 'Passages: 3, books: 1', ['лодка']],
    ['"all right"', 'Passages: 1, books: 1', ['all right,”']],
  ] as const) {
    await getSearchField(page).fill(text)
    await expect.poll(() => getStatus(page).innerText()).toBe(resultStatus)
    await page.locator('.found-passage').first().click()
    await expect.poll(() => readHighlightedMatches(page)).toEqual(expect.arrayContaining([...matches]))
    await page.locator('.back-icon').click()
    await page.locator('.found-passage').first().waitFor()
  }
})

test('search results show markup in the title, author and text of a book as plain text', async () => {
  const page = await application.newPage()
  const markup = '<img src=x onerror=document.title="run">'
  await application.server.call('addBook', {
    id: 'markup',
    isListed: true,
    title: `Zinnia ${markup}`,
    author: markup,
    text: `A zinnia ${markup} grew.`,
  })
  await page.goto(`${application.url}#/search/`)
  await getSearchField(page).fill('zinnia')
  const book = page.locator('.found-book')
  await expect.poll(() => book.locator('h2').innerText()).toBe(`Zinnia ${markup}`)
  expect(await book.locator('.found-passage').innerText()).toContain(markup)
  await book.locator('.found-passage').click()
  await expect.poll(() => readHighlightedMatches(page)).toEqual(['zinnia'])
  expect(await page.title()).not.toBe('run')
})

test('a tall window loads more search results, and the mouse wheel scrolls them even if the pointer is over the search field', async () => {
  const page = await application.open('#/search/', { viewport: { width: 1080, height: 2600 } })
  await getSearchField(page).fill('morning')
  await expect.poll(() => page.locator('.found-book').count()).toBeGreaterThan(10)

  await page.setViewportSize({ width: 1080, height: 700 })
  await getSearchField(page).hover()
  await page.mouse.wheel(0, 300)
  await expect.poll(() => page.locator('.search-results').evaluate(({ scrollTop }) => scrollTop)).toBe(300)
})
