import { expect, test, vi } from 'vitest'
import { h } from 'vue'
// Asked for before the tests: a late request for a replaced module, which outlives them, ends the whole run.
import '@/layouts/footer/AppFooter.vue'
import { mountForTest } from '@/layouts/mountForTest'
import { cardPaths, createCardStoreForTest } from '@/library/cards/createCardStoreForTest'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { PublicationLibrary } from '@/library/catalogue/PublicationLibrary'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import LibraryView from '@/library/page/LibraryView.vue'

vi.mock('@/layouts/footer/AppFooter.vue', () => ({ default: { render: () => null } }))

const whole = new LibrarySearcher({ state: 'library', lang: 'en' })

/** The library holds "The Fox" among the novels, which was also read lately. */
function createStore() {
  const store = createCardStoreForTest({ recentIds: ['7'] })
  const fox = { id: '7', type: 'Book', name: 'The Fox', category: 'Novels', language: 'en' } as const
  const libraryView = new PublicationLibrary().addRecords({ en: [fox] }, 'Book', 'remote')
  store.commit('LibraryStore/setLibraryData', { storeKey: 'books', libraryView })
  return store
}

test.each([
  ['before the library is loaded', null, [''], undefined],
  ['with the whole library', whole, ['Recent', 'Novels'], '1 books'],
  [
    'with a filter that leaves a recent book alone',
    new LibrarySearcher({ ...whole, categories: ['recent'] }),
    ['No books found'],
    'No books found',
  ],
])('%s', async (_, searcher, titles, heard) => {
  const store = createStore()
  if (searcher) {
    store.commit('LibraryStore/setInitManagePublicationsStates', 'library')
    store.commit('LibraryStore/setLibrarySearcher', searcher)
  }
  const { element } = await mountForTest(LibraryView, { store, paths: cardPaths })
  const listTitles = () => [...element.querySelectorAll('h2')].map(({ textContent }) => textContent?.trim())
  await expect.poll(listTitles).toEqual(titles.filter(Boolean))
  expect(element.querySelector('.only-heard[role=status]')?.textContent?.trim()).toBe(heard)
})

test('a library that cannot be reached says so, and is asked for again', async () => {
  const store = createCardStoreForTest()
  store.commit('LibraryStore/setUnreachable', true)
  const loadStoreData = vi.spyOn(LibraryStoreService, 'loadStoreData').mockResolvedValue([])
  const { element } = await mountForTest(LibraryView, { store, paths: cardPaths })
  await expect.poll(() => element.querySelector('h2')?.textContent).toBe('The library cannot be reached')
  element.querySelector<HTMLElement>('.library-placeholder button')?.click()
  await expect.poll(() => loadStoreData.mock.lastCall?.[0].forceRemote).toBe(true)
})

test('after a new filter one sees the list from the title of its first row on', async () => {
  const store = createStore()
  store.commit('LibraryStore/setInitManagePublicationsStates', 'library')
  const categories = () => h('div', { style: 'height: 90px' })
  const filter = ({ change }: { change: (searcher: LibrarySearcher) => void }) =>
    h('button', { onClick: () => change(whole) })
  const style = 'min-height: 5000px; padding-top: 64px'
  const view = { render: () => h(LibraryView, { style }, { categories, filter }) }
  const { element } = await mountForTest(view, { store, paths: cardPaths })
  window.scrollTo(0, 2000)
  element.querySelector<HTMLElement>('.library-filters button')?.click()
  const measure = (selector: string) => element.querySelector(selector)!.getBoundingClientRect()
  await expect.poll(() => measure('h2').top - measure('.library-filters').bottom).toBeGreaterThanOrEqual(0)
  expect(store.getters['LibraryStore/getLibrarySearcher']).toBe(whole)
})
