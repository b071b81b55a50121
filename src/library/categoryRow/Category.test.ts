import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { mountForTest } from '@/layouts/mountForTest'
import { cardPaths, createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { getCategoryIcon } from '@/library/cards/getCategoryIcon'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import Category from '@/library/categoryRow/Category.vue'
import { chooseQuote } from '@/library/categoryRow/chooseQuote'
import { countFittingCards } from '@/library/categoryRow/cardCounts'
import LibraryCategoryAuthorInfo from '@/library/categoryRow/LibraryCategoryAuthorInfo.vue'
import SuggestedBooks from '@/library/categoryRow/SuggestedBooks.vue'
import { BookRecord } from '@/library/records/BookRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const createBooks = (count: number) =>
  Array.from({ length: count }, (_, index) => new BookRecord({ id: `b${index}`, author: `Author ${index}` }))

async function showRow(publications: PublicationRecord[], screen: { narrow?: boolean } = {}) {
  const store = createCardStoreForTest()
  store.commit('MediaDetectorStore/setMedia', { common: screen })
  const row = () => h(Category, { categoryName: 'Novels', publications })
  const { element } = await mountForTest(
    { render: () => h('div', { style: 'width: 1000px' }, row()) },
    { store, paths: cardPaths },
  )
  return element
}

beforeEach(async () => {
  await page.viewport(1400, 900)
})

test.each([
  [1000, 180, 5],
  [0, 180, 0],
  [1000, 0, 0],
  [100, 180, 0],
])('a row of %i px with cards of %i px has space for %i cards', (rowWidth, cardWidth, count) => {
  expect(countFittingCards(rowWidth, cardWidth, 16)).toBe(count)
})

test('a row with only two books is filled up with placeholders', async () => {
  const row = await showRow(createBooks(2))
  await expect.poll(() => row.querySelectorAll('.library-item').length).toBe(2)
  expect(row.querySelectorAll('.dummy-library-item').length).toBe(3)
})

test('a change to a suggested book appears on its own card, although the row has another order than the catalogue', async () => {
  const store = createCardStoreForTest()
  const hard = {
    id: 'h',
    name: 'Hard',
    type: 'SuggestedBook',
    language: 'en',
    difficulty: 9,
    weight: 1,
  } as const
  const easy = { ...hard, id: 'e', name: 'Easy', difficulty: 2, weight: 2 }
  const libraryView = new PublicationLibrary().addRecords({ en: [hard, easy] }, 'SuggestedBook', 'remote')
  store.commit('LibraryStore/setLibraryData', { storeKey: 'suggestedBooks', libraryView })
  const { element } = await mountForTest(SuggestedBooks, { store, paths: cardPaths })
  const listTitles = () =>
    [...element.querySelectorAll('.book-title')].map((title) => title.textContent?.trim())
  await expect.poll(listTitles).toEqual(['Easy', 'Hard'])
  store.commit('LibraryStore/updatePublication', { pubId: 'e', attrs: { name: 'Very easy' } })
  await expect.poll(listTitles).toEqual(['Very easy', 'Hard'])
})

test.each([
  ['wide', 15, 'no link'],
  ['wide', 16, 'Novels (16)'],
  ['narrow', 10, 'no link'],
  ['narrow', 11, 'Novels (11)'],
])('on a %s screen, a row with %i books has this link to its category: %s', async (screen, count, link) => {
  const row = await showRow(createBooks(count), { narrow: screen === 'narrow' })
  expect(row.querySelector('.category-link')?.textContent?.trim() ?? 'no link').toBe(link)
})

test.each([
  [7, ['+ 2'], 6],
  [5, [], 5],
])(
  'a category with %i authors shows at most five of them, and the number of the others as %j',
  async (count, rest, cardCount) => {
    const authors = createBooks(count).map(({ author }) => ({ author, authorSlug: '', number: 1 }))
    const store = createStoreForTest({
      ContextStore: { getters: { currentLanguageGetter: () => 'en' } },
      LibraryStore: { getters: { getCategoryAuthors: () => () => authors } },
    })
    const onCalcAuthors = vi.fn()
    const props = { category: 'Novels', maxNumber: 5, onCalcAuthors }
    const { element } = await mountForTest(LibraryCategoryAuthorInfo, { store, props, paths: cardPaths })
    const countsOfRest = [...element.querySelectorAll('.author-amount')].map(({ textContent }) => textContent)
    expect([element.querySelectorAll('.author-link').length, countsOfRest]).toEqual([5, rest])
    expect(onCalcAuthors).toHaveBeenLastCalledWith(cardCount)
  },
)

test.each([
  [' novels ', 'ico-novels'],
  ['SuggestedBook', 'ico-new'],
  ['Islam', 'ico-islam'],
  ['recent', undefined],
])('the category "%s" has the icon %s', (category, icon) => {
  expect(getCategoryIcon(category)).toBe(icon)
})

test('a category keeps its random quote as long as its list of quotes contains it', () => {
  const loadQuotes = () => ['Once', 'Upon', 'A time'].map((quote) => ({ quote, author: '', link: '' }))
  const random = vi.spyOn(Math, 'random')
  onTestFinished(() => random.mockRestore())
  const choose = (randomNumber: number, quotes = loadQuotes()) => {
    random.mockReturnValue(randomNumber)
    return chooseQuote('Novels', quotes)?.quote
  }
  expect([choose(0.9), choose(0), choose(0, loadQuotes().slice(0, 2))]).toEqual(['A time', 'A time', 'Once'])
})
