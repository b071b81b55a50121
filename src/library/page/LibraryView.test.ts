import { expect, test, vi } from 'vitest'
import { h } from 'vue'
// Loaded before the tests. If a mocked module is still loading when the tests end, the whole test run fails.
import '@/layouts/footer/AppFooter.vue'
import { mountForTest } from '@/layouts/mountForTest'
import { cardPaths, createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import LibraryView from '@/library/page/LibraryView.vue'

vi.mock('@/layouts/footer/AppFooter.vue', () => ({ default: { render: () => null } }))

const allBooks = new LibrarySearcher({ state: 'library', lang: 'en' })

/** The library contains only the novel "The Fox", which is also a recent book. */
function createStore() {
  const store = createCardStoreForTest({ recentIds: ['7'] })
  const fox = { id: '7', type: 'Book', name: 'The Fox', category: 'Novels', language: 'en' } as const
  const libraryView = new PublicationLibrary().addRecords({ en: [fox] }, 'Book', 'remote')
  store.commit('LibraryStore/setLibraryData', { storeKey: 'books', libraryView })
  return store
}

test.each<[string, string[], string, LibrarySearcher | null]>([
  ['before the library is loaded', [], 'none', null],
  ['without a filter', ['Recent', 'Novels'], '1 books', allBooks],
  [
    'with a filter that finds only a recent book',
    ['No books found'],
    'No books found',
    new LibrarySearcher({ ...allBooks, categories: ['recent'] }),
  ],
])(
  '%s, the page shows the titles %j and this status for screen readers: %s',
  async (_title, titles, status, searcher) => {
    const store = createStore()
    if (searcher) {
      store.commit('LibraryStore/setInitManagePublicationsStates', 'library')
      store.commit('LibraryStore/setLibrarySearcher', searcher)
    }
    const { element } = await mountForTest(LibraryView, { store, paths: cardPaths })
    const listTitles = () => [...element.querySelectorAll('h2')].map(({ textContent }) => textContent?.trim())
    await expect.poll(listTitles).toEqual(titles)
    expect(element.querySelector('.only-heard[role=status]')?.textContent?.trim() ?? 'none').toBe(status)
  },
)

test('if the server is unreachable, the page shows a message and a button that loads the library again', async () => {
  const store = createCardStoreForTest()
  store.commit('LibraryStore/setUnreachable', true)
  const loadStoreData = vi.spyOn(LibraryStoreService, 'loadStoreData').mockResolvedValue([])
  const { element } = await mountForTest(LibraryView, { store, paths: cardPaths })
  await expect.poll(() => element.querySelector('h2')?.textContent).toBe('The library cannot be reached')
  element.querySelector<HTMLElement>('.library-placeholder button')?.click()
  await expect.poll(() => loadStoreData.mock.lastCall?.[0].forceRemote).toBe(true)
})

test('after a change of the filter, the page scrolls up, so that the title of the first row is visible', async () => {
  const store = createStore()
  store.commit('LibraryStore/setInitManagePublicationsStates', 'library')
  const categories = () => h('div', { style: 'height: 90px' })
  const filter = ({ change }: { change: (searcher: LibrarySearcher) => void }) =>
    h('button', { onClick: () => change(allBooks) })
  const style = 'min-height: 5000px; padding-top: 64px'
  const view = { render: () => h(LibraryView, { style }, { categories, filter }) }
  const { element } = await mountForTest(view, { store, paths: cardPaths })
  window.scrollTo(0, 2000)
  element.querySelector<HTMLElement>('.library-filters button')?.click()
  const measure = (selector: string) => element.querySelector(selector)!.getBoundingClientRect()
  await expect.poll(() => measure('h2').top - measure('.library-filters').bottom).toBeGreaterThanOrEqual(0)
  expect(store.getters['LibraryStore/getLibrarySearcher']).toBe(allBooks)
})
