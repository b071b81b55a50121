import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { phone } from './support/phone'
import { useApplication } from './support/useApplication'

const application = useApplication()

const place = (page: Page) => page.locator('.result-nav-curr')
const field = (page: Page) => page.locator('input[name=searchInput]')
const status = (page: Page) => page.locator('.search-top-information [role=status]')
const getMarks = (page: Page) => page.locator('.search-req').allInnerTexts()
const bookOf = (page: Page, title: string) => page.locator('.found-book').filter({ hasText: title })
const isInView = (page: Page, text: string) =>
  page
    .locator('.search-req', { hasText: text })
    .first()
    .evaluate(
      (mark) => mark.getBoundingClientRect().top > 100 && mark.getBoundingClientRect().bottom < innerHeight,
    )

test.each([
  ['phone', { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }],
  ['desktop', { viewport: { width: 1400, height: 900 } }],
])(
  'from two remembered words to their place in a book, and back to what was found (%s)',
  async (_, profile) => {
    const page = await application.open('#/search/', profile)
    const asked: string[] = []
    page.on('request', (request) => {
      if (request.url().includes('searchText')) asked.push(request.url())
    })
    await field(page).pressSequentially('umbrellas')
    await expect.poll(() => status(page).innerText()).toBe('Passages: 8, books: 4')
    expect(asked.filter((url) => url.includes('umbrella'))).toHaveLength(1)
    // The page stands still: the results scroll, so they have to end with it.
    const results = await page.locator('.search-results').boundingBox()
    expect((results?.y ?? 0) + (results?.height ?? 0)).toBeLessThanOrEqual(profile.viewport.height)

    await bookOf(page, 'The Weather Library').locator('.found-passage').click()
    await expect.poll(() => getMarks(page)).toEqual(['umbrella,'])
    expect(await isInView(page, 'umbrella,')).toBe(true)

    const before = asked.length
    await page.locator('.back-icon').click()
    await bookOf(page, 'Eleven Umbrellas').waitFor()
    expect(asked).toHaveLength(before)
    await bookOf(page, 'Eleven Umbrellas').locator('.found-passage').nth(1).click()
    await expect.poll(() => place(page).innerText()).toBe('2/5')
    await page.locator('.result-nav-next').click()
    await expect.poll(() => place(page).innerText()).toBe('3/5')
  },
)

test('inside a book one steps from passage to passage, and no mark outlives the search', async () => {
  const page = await application.open('#/the-tall-chair/', { viewport: { width: 1400, height: 900 } })
  await page.locator('.search-inside-book-wrapper button').click()
  await field(page).fill('herring')
  await expect.poll(() => place(page).innerText()).toBe('1/6')
  await field(page).fill('climbing')
  await expect.poll(() => place(page).innerText()).toBe('1/7')
  await page.locator('.result-nav-next').click()
  await page.locator('.result-nav-next').click()
  await expect.poll(() => place(page).innerText()).toBe('3/7')
  await expect.poll(() => isInView(page, 'climb')).toBe(true)
  await page.locator('.close-icon').click()
  await expect.poll(() => getMarks(page)).toEqual([])

  // It leads into this book, and goes with it.
  const wayBack = page.getByText('Back to last reading position before search')
  await wayBack.waitFor()
  await page.evaluate(() => void (location.hash = '/the-two-bowls/'))
  await wayBack.waitFor({ state: 'detached' })
})

test('on a phone Back closes the search and stays in the book', async () => {
  const page = await application.open('', phone)
  await page.locator('.library-item').first().waitFor({ state: 'attached' })
  await page.goto(`${application.url}#/the-tall-chair/`)
  await page.locator('.search-inside-book-wrapper button').tap()
  await field(page).fill('climbing')
  await expect.poll(() => place(page).innerText()).toBe('1/7')
  await page.goBack()
  await place(page).waitFor({ state: 'detached' })
  // The browser goes forward again to stay there.
  await expect.poll(() => page.url()).toContain('the-tall-chair')
})

test('too few letters say so', async () => {
  const page = await application.open('#/search/')
  await field(page).pressSequentially('he')
  await expect.poll(() => status(page).innerText()).toContain('three letters')
  await field(page).pressSequentially('rring')
  await expect.poll(() => status(page).innerText()).toBe('Passages: 6, books: 1')
})

test('a search that the network cuts off goes on when it is back', async () => {
  const page = await application.open('#/search/')
  await field(page).fill('umbrellas')
  await bookOf(page, 'Eleven Umbrellas').waitFor()
  await page.context().setOffline(true)
  await field(page).fill('all right')
  await expect.poll(() => status(page).innerText()).toContain('No internet connection')
  expect(await bookOf(page, 'Eleven Umbrellas').count()).toBe(1)
  await page.context().setOffline(false)
  await expect.poll(() => status(page).innerText()).toBe('Passages: 4, books: 3')
})

test('the code of the search comes with the first sign of a reader, and only once', async () => {
  const page = await application.newPage()
  const fetched: string[] = []
  page.on('request', (request) => {
    if (request.url().includes('searchPlugin') && request.url().endsWith('.js')) fetched.push(request.url())
  })
  await page.goto(application.url)
  await page.locator('.support-icon, .app-footer, footer').first().waitFor({ state: 'attached' })
  expect(fetched).toEqual([])
  await expect
    .poll(async () => {
      await page.mouse.move(100, 100 + Math.random() * 100)
      return fetched.length
    })
    .toBe(1)
  await page.goto(`${application.url}#/search/`)
  await field(page).waitFor()
  expect(fetched).toHaveLength(1)
})

test('what is typed plainly finds every spelling, and a book marks its own', async () => {
  const page = await application.open('#/search/', { viewport: { width: 1400, height: 900 } })
  for (const [text, found, marks] of [
    ['creme caramel', 'Passages: 1, books: 1', ['Crème', 'Caramel']],
    ['ليمون', 'Passages: 4, books: 1', ['ليمون.']],
    ['ЛОДКИ', 'Passages: 3, books: 1', ['лодка']],
    ['"all right"', 'Passages: 1, books: 1', ['all right,”']],
  ] as const) {
    await field(page).fill(text)
    await expect.poll(() => status(page).innerText()).toBe(found)
    await page.locator('.found-passage').first().click()
    await expect.poll(() => getMarks(page)).toEqual(expect.arrayContaining([...marks]))
    await page.locator('.back-icon').click()
    await page.locator('.found-passage').first().waitFor()
  }
})

test('markup in titles and texts of books is shown as it was written', async () => {
  const page = await application.newPage()
  const markup = '<img src=x onerror=document.title="run">'
  await page.request.post(`${application.url}server/test/addBook`, {
    data: {
      id: 'marked',
      isListed: true,
      title: `Zinnia ${markup}`,
      author: markup,
      text: `A zinnia ${markup} grew.`,
    },
  })
  await page.goto(`${application.url}#/search/`)
  await field(page).fill('zinnia')
  const book = page.locator('.found-book')
  await expect.poll(() => book.locator('h2').innerText()).toBe(`Zinnia ${markup}`)
  expect(await book.locator('.found-passage').innerText()).toContain(markup)
  await book.locator('.found-passage').click()
  await expect.poll(() => getMarks(page)).toEqual(['zinnia'])
  expect(await page.title()).not.toBe('run')
})

test('a high screen shows more books than those of the first answer, a low one scrolls from the field on', async () => {
  const page = await application.open('#/search/', { viewport: { width: 1080, height: 2600 } })
  await field(page).fill('morning')
  await expect.poll(() => page.locator('.found-book').count()).toBeGreaterThan(10)

  await page.setViewportSize({ width: 1080, height: 700 })
  await field(page).hover()
  await page.mouse.wheel(0, 300)
  await expect.poll(() => page.locator('.search-results').evaluate(({ scrollTop }) => scrollTop)).toBe(300)
})
