import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { mountForTest } from '@/layouts/mountForTest'
import { cardPaths, createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import CategoryLayout from '@/library/listings/layout/CategoryLayout.vue'
import { BookRecord } from '@/library/records/BookRecord'

beforeEach(async () => {
  await page.viewport(1400, 900)
})

const createBooks = (count: number) =>
  Array.from(
    { length: count },
    (_, index) =>
      new BookRecord({ id: `b${index}`, name: `Book ${index}`, category: 'Novels', genres: ['Sea'] }),
  )

const showLayout = (props: object, store = createCardStoreForTest()) =>
  mountForTest(CategoryLayout, {
    store,
    paths: { ...cardPaths, 'genre-genreSlug': '/genre/:genreSlug/' },
    props: { searcher: new LibrarySearcher({ state: 'library' }), showCategories: true, ...props },
  })

test('markup in the texts of a profile cannot run scripts', async () => {
  const markup = '<img src=x onerror="document.title = \'run\'"><b>Born</b>\nat sea'
  const categoryInfo = {
    _id: '1',
    name: markup,
    shortDescription: markup,
    BIO: markup,
    FAQ: [{ question: markup, answer: markup }],
  }
  const { element } = await showLayout({ categoryInfo })
  expect(element.querySelector('[onerror]')).toBeNull()
  expect(element.querySelector('#bio-section b')?.textContent).toBe('Born')
  expect(element.querySelector('#bio-section br')).not.toBeNull()
})

test('a page with 100 books renders only the first cards immediately', async () => {
  const { element } = await showLayout({ publications: createBooks(100) })
  expect(element.querySelectorAll('.category-card').length).toBeLessThanOrEqual(18)
  expect(element.querySelector('h1')?.textContent).toContain('(100)')
})

test('if the library could not be loaded, a page without books does not say that there are none', async () => {
  const store = createCardStoreForTest()
  store.commit('LibraryStore/setUnreachable', true)
  const { element } = await showLayout({ publications: [] }, store)
  await expect.element(page.getByText('The library cannot be reached')).toBeVisible()
  expect(element.textContent).not.toContain('No books found')
})

test('a click on a genre opens the genre, and a click on the cover opens the book', async () => {
  const { element, router } = await showLayout({ publications: createBooks(1) })
  const card = element.querySelector('.category-card')!
  const clickOn = async (target: Element) => {
    const { left, top, height } = target.getBoundingClientRect()
    ;(document.elementFromPoint(left + 3, top + height / 2) as HTMLElement).click()
    await expect.poll(() => router.currentRoute.value.path).not.toBe('/library')
    const { path } = router.currentRoute.value
    await router.push('/library')
    return path
  }
  expect(await clickOn(card.querySelector('.category-card-cover')!)).toBe('/book/b0/')
  document.body.classList.add('qor-app')
  expect(await clickOn(card.querySelector('.category-card-genres a')!)).toBe('/genre/sea/')
  document.body.classList.remove('qor-app')
})
