import { beforeEach, expect, test, vi } from 'vitest'
import { computed, shallowRef, watchEffect } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { RootStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { LibrarySearcher, type SearcherValues } from '@/library/catalogue/LibrarySearcher'
import { LibraryStore } from '@/library/LibraryStore'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import type { SourceData } from '@/library/loading/SourceData'
import { groupPublicationsByCategory } from '@/library/page/groupPublicationsByCategory'
import type { RecentBookItem } from '@/library/recent/RecentItemView'
import { createMeta } from '@/library/records/createMeta'
import type { RawPublication } from '@/library/records/PublicationFields'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

const loadStoreData = vi.spyOn(LibraryStoreService, 'loadStoreData')
const savePublicationData = vi.spyOn(LibraryStoreService, 'savePublicationData').mockResolvedValue()
const removePublicationById = vi.spyOn(LibraryStoreService, 'removePublicationById').mockResolvedValue()

const libraryViewMode = { managePublicationsState: 'library' } as const

const book = (id: string, fields: RawPublication = {}): RawPublication => ({
  id,
  type: 'Book',
  language: 'en',
  category: 'Novels',
  slug: `${id}-slug`,
  ...fields,
})
const collection = (...items: RawPublication[]): RawPublication => book('c', { type: 'Collection', items })

const createSources = (en: RawPublication[], more: Partial<SourceData> = {}): SourceData[] => [
  { source: 'fs', publicationsData: {} },
  { source: 'remote', publicationsData: { en }, ...more },
]

let store: RootStore
const recentBookIds = shallowRef<string[]>([])

const createRecentBook = (id: string, lastReadingTime: number): RecentBookItem => ({
  id,
  publicationId: id,
  publicationType: 'Book',
  name: id,
  author: '',
  assetsSource: 'remote',
  lastReadingTime,
})

const listIds = (list: { id: string }[]): string[] => list.map(({ id }) => id).sort()
const getBook = (id: string) => store.getters['LibraryStore/getPublicationById'](id)

beforeEach(() => {
  recentBookIds.value = []
  loadStoreData.mockReset()
  savePublicationData.mockClear()
  removePublicationById.mockClear()
  store = createStoreForTest({
    LibraryStore,
    ContextStore: {
      getters: {
        isOnline: () => true,
        isReaderApp: () => true,
        isSuggestionsEnabled: () => true,
        currentLanguageGetter: () => 'en',
        brand: () => 'qor',
        librarySortStrategy: () => 'difficulty',
      },
    },
    ProgressStore: { getters: { getHoursPassedInSuggestionSet: () => 0 } },
    RecentBookStore: {
      getters: {
        getRecentBookIds: () => recentBookIds.value,
        getRecentBooks: () => recentBookIds.value.map((id, index) => createRecentBook(id, 9 - index)),
      },
    },
    UserStore: { getters: { getUser: () => ({}), isLoggedIn: () => true, isLoggingOut: () => false } },
  })
})

async function load(entries: RawPublication[], more?: Partial<SourceData>): Promise<void> {
  loadStoreData.mockResolvedValueOnce(createSources(entries, more))
  await store.dispatch('LibraryStore/reinitState', libraryViewMode)
}

test('a library view mode is loaded only once, and calls during the load wait for it', async () => {
  loadStoreData.mockResolvedValueOnce(createSources([book('b1')]))
  void store.dispatch('LibraryStore/initState', libraryViewMode)
  await store.dispatch('LibraryStore/initState', libraryViewMode)
  expect(getBook('b1')).not.toBeNull()
  await store.dispatch('LibraryStore/initState', libraryViewMode)
  expect(loadStoreData).toHaveBeenCalledTimes(1)
})

test.each([
  ['when the device is online', () => OnlineStatusMonitor.setOnline()],
  ['with the next regular update', () => void store.dispatch('LibraryStore/actualizeStores')],
])('a library view mode that could not be loaded is loaded again %s', async (_title, retry) => {
  await load([], { isIncomplete: true })
  expect(store.getters['LibraryStore/getInitializedStates']).toEqual([])
  loadStoreData.mockResolvedValueOnce(createSources([book('b1')]))
  retry()
  await expect.poll(() => getBook('b1')).not.toBeNull()
  expect(store.getters['LibraryStore/getInitializedStates']).toEqual(['library'])
})

test('suggested books contain the data of the books in the catalogue', async () => {
  const suggestedBooks = {
    en: [book('b1'), book('gone')].map(({ id }) => ({ id, type: 'SuggestedBook' as const })),
  }
  await load([book('b1', { name: 'Roses', author: 'Ann Lee' })], { suggestedBooks })
  expect(store.getters['LibraryStore/getSuggestedBooks']).toMatchObject([
    { id: 'b1', name: 'Roses', category: 'SuggestedBook', bookCategory: 'Novels' },
  ])
  expect(store.getters['LibraryStore/isSuggestedBlockVisible']).toBe(true)
  const authors = store.getters['LibraryStore/getCategoryAuthors']({ category: 'SuggestedBook', lang: 'en' })
  expect(authors).toMatchObject([{ author: 'Ann Lee', number: 1 }])
})

test('a refresh that returns the same entries does not replace the catalogue', async () => {
  const entries = [book('b1'), collection(book('b2'))]
  await load(entries, { suggestedBooks: { en: [{ id: 'b1', type: 'SuggestedBook' }] } })
  const list = store.getters['LibraryStore/getLibrary']
  loadStoreData.mockResolvedValueOnce(
    createSources([...entries], { suggestedBooks: { en: [{ id: 'b1', type: 'SuggestedBook' }] } }),
  )
  await store.dispatch('LibraryStore/actualizeStores')
  await store.dispatch('LibraryStore/transformToClientData')
  expect(store.getters['LibraryStore/getLibrary']).toBe(list)
  loadStoreData.mockResolvedValueOnce(createSources([...entries, book('b3')]))
  await store.dispatch('LibraryStore/actualizeStores')
  expect(listIds(store.getters['LibraryStore/getLibrary'])).toEqual(['b1', 'b3', 'c'])
})

test('a failed refresh keeps the catalogue, which a slower, successful one can still replace', async () => {
  await load([book('b1'), book('b2')])
  const slow = PromiseUtils.createDeferred<SourceData[]>()
  loadStoreData.mockReturnValueOnce(slow.promise)
  const refresh = store.dispatch('LibraryStore/actualizeStores')
  loadStoreData.mockResolvedValueOnce(createSources([], { isIncomplete: true }))
  await store.dispatch('LibraryStore/actualizeStores')
  loadStoreData.mockRejectedValueOnce(new Error('no response'))
  await store.dispatch('LibraryStore/actualizeStores')
  expect(store.getters['LibraryStore/getLibrarySummary']).toMatchObject({ Book: 2 })
  slow.resolve(createSources([book('b1'), book('b2'), book('b3')]))
  await refresh
  expect(store.getters['LibraryStore/getLibrarySummary']).toMatchObject({ Book: 3 })
})

test('a slow load does not overwrite the result of a later load or changes made in the meantime', async () => {
  await load([book('b1'), book('b2')])
  const responses = [PromiseUtils.createDeferred<SourceData[]>(), PromiseUtils.createDeferred<SourceData[]>()]
  responses.forEach(({ promise }) => loadStoreData.mockReturnValueOnce(promise))
  const loads = responses.map(() => store.dispatch('LibraryStore/actualizeStores'))
  store.commit('LibraryStore/updatePublication', { pubId: 'b1', attrs: { isContentDownloaded: true } })
  responses[1]?.resolve(createSources([book('b1'), book('new')]))
  await loads[1]
  responses[0]?.resolve(createSources([book('b1'), book('old')]))
  await loads[0]
  expect(listIds(store.getters['LibraryStore/getLibrary'])).toEqual(['b1', 'new'])
  expect(getBook('b1')?.isContentDownloaded).toBe(true)
})

test('a change to a record updates the getters exactly once', async () => {
  await load([book('b1'), book('b2')])
  const shown = computed(() => getBook('b1')?.isContentDownloaded)
  let runs = 0
  const countRun = () => {
    if (store.getters['LibraryStore/getLibrary'].length) runs++
  }
  const stop = watchEffect(countRun, { flush: 'sync' })
  expect(shown.value).toBe(false)
  store.commit('LibraryStore/updatePublication', { pubId: 'b1', attrs: { isContentDownloaded: true } })
  expect(shown.value).toBe(true)
  expect(runs).toBe(2)
  stop()
})

test('opening a book of a collection updates the book and keeps the rest of the collection', async () => {
  await load([collection(book('b1'), book('b2'))])
  const meta = createMeta({ fileName: 'b1', name: 'Opened', slug: 'b1-slug' })
  await store.dispatch('LibraryStore/actualizeBook', { publicationId: 'b1', meta })
  expect(getBook('c')).toMatchObject({ items: [{ id: 'b1', name: 'Opened' }, { id: 'b2' }] })
  expect([getBook('b1')?.collection, getBook('b2')?.id]).toEqual(['c', 'b2'])
  expect(savePublicationData).toHaveBeenCalledWith('books', expect.objectContaining({ id: 'c' }))
})

test('a suggested book stays in the category "SuggestedBook" when it is updated from its file "meta.json"', async () => {
  await load([book('b1')], { suggestedBooks: { en: [{ id: 'b1', type: 'SuggestedBook' }] } })
  const meta = createMeta({ fileName: 'b1', name: 'Opened', category: 'Novels' })
  await store.dispatch('LibraryStore/actualizeBook', { publicationId: 'b1', meta })
  expect(store.getters['LibraryStore/getSuggestedBooks']).toMatchObject([
    { name: 'Opened', category: 'SuggestedBook' },
  ])
})

test('the record of a downloaded book is saved on the device, and deleted with the files', async () => {
  await load([book('b1', { audio: true })])
  let source: AssetSource = 'fs'
  const getAssetSource = vi.spyOn(AssetsManager, 'getAssetSource').mockImplementation(async () => source)
  vi.spyOn(AssetsManager, 'removePublication').mockImplementation(async () => {
    await PromiseUtils.wait(0)
    source = 'remote'
  })
  const updateSource = () => store.dispatch('LibraryStore/updatePublicationSource', { bookId: 'b1' })
  await updateSource()
  expect(savePublicationData).toHaveBeenCalledWith(
    'books',
    expect.objectContaining({ id: 'b1', assetsSource: 'fs', isAudioDownloaded: true }),
  )
  getAssetSource.mockRejectedValueOnce(new Error('The files could not be read'))
  await expect(updateSource()).rejects.toThrow('could not be read')
  expect(getBook('b1')?.isContentDownloaded).toBe(true)
  expect(removePublicationById).not.toHaveBeenCalled()

  await store.dispatch('LibraryStore/deletePublication', { id: 'b1' })
  expect(removePublicationById).toHaveBeenCalledWith('books', 'b1')
  expect(getBook('b1')).toMatchObject({ isContentDownloaded: false, isAudioDownloaded: false })
})

test('if a book of a collection is deleted from the device, the record of the collection stays there', async () => {
  await load([collection(book('b1'), book('b2'))])
  vi.spyOn(AssetsManager, 'getAssetSource').mockResolvedValue('remote')
  await store.dispatch('LibraryStore/updatePublicationSource', { bookId: 'b1' })
  expect(savePublicationData).toHaveBeenLastCalledWith('books', expect.objectContaining({ id: 'c' }))
  expect(removePublicationById).not.toHaveBeenCalled()
})

test('deleting all downloads keeps excluded books, and those whose download has just started', async () => {
  const ids = ['deleted', 'kept', 'new']
  loadStoreData.mockResolvedValueOnce(createSources(ids.map((id) => book(id))))
  await store.dispatch('LibraryStore/initStateByPublicationTypes', { publicationsTypes: ['Book'] })
  for (const id of ids) {
    const attrs = { assetsSource: 'fs', isContentDownloaded: true } as const
    store.commit('LibraryStore/updatePublication', { pubId: id, attrs })
  }
  vi.spyOn(AssetsManager, 'removeAll').mockResolvedValue(['new'])
  vi.spyOn(AssetsManager, 'getAssetSource').mockResolvedValue('fs')
  const clearTable = vi.spyOn(LibraryStoreService, 'clearTable').mockResolvedValue()
  await store.dispatch('LibraryStore/removePublicationsFromSource', {
    source: 'fs',
    pubTypes: ['Book'],
    excludes: { Book: ['kept'] },
  })
  expect(clearTable).toHaveBeenCalledWith('books', 'fs', ['kept'])
  expect(savePublicationData).toHaveBeenLastCalledWith('books', expect.objectContaining({ id: 'new' }))
  expect(ids.map((id) => getBook(id)?.isContentDownloaded)).toEqual([false, true, true])
})

test('"searchLibraryBooks" returns the matching books, and lists recent and new ones a second time at the end', async () => {
  await load([book('b1'), book('b2', { genres: ['Love'] })])
  recentBookIds.value = ['b1']
  store.commit('LibraryStore/setNewBookIds', ['b2'])
  const found = store.getters['LibraryStore/searchLibraryBooks'](
    new LibrarySearcher({ state: 'library', lang: 'en' }),
  )
  expect(found.map(({ id, category }) => [id, category])).toEqual([
    ['b1', 'Novels'],
    ['b2', 'Novels'],
    ['b1', 'recent'],
    ['b2', 'new'],
  ])
  const searcher = new LibrarySearcher({ state: 'library', lang: 'en', genres: ['Love'] })
  const { filterProps, filterPropsWithoutGenres } = store.getters['LibraryStore/getFilterProps'](searcher)
  expect(filterProps.categories).toMatchObject({ Novels: 1, new: 1 })
  expect(filterPropsWithoutGenres.categories).toMatchObject({ Novels: 2, new: 1 })
})

test('invalid entries are left out of the catalogue', async () => {
  const invalidEntries = JSON.parse(
    '[null, {"id": "x"}, {"type": "Book"}, {"id": "y", "type": "Book", "author": 5}]',
  )
  const books = [collection(), book('b1', JSON.parse('{"genres": null, "category": null}'))]
  const set = JSON.parse('{"id": "s", "type": "LibrarySet", "publicationIds": "x"}')
  await load([...invalidEntries, ...books, set], {
    suggestedBooks: JSON.parse('{"en": [null, {"id": "z"}]}'),
  })
  expect(listIds(store.getters['LibraryStore/getLibrary'])).toEqual(['b1', 'c'])
})

test('the recent books of the last session are shown until the current list has been loaded', async () => {
  await load([book('b1'), book('b2')])
  recentBookIds.value = ['b1']
  const search = (values: SearcherValues) => {
    const searcher = new LibrarySearcher({ state: 'library', lang: 'en', categories: [], ...values })
    const found = store.getters['LibraryStore/searchLibraryBooks'](searcher)
    return listIds(found.filter(({ category }) => category === 'recent'))
  }
  expect(search({})).toEqual(['b1'])
  recentBookIds.value = ['b2']
  expect(search({ term: 'b2' })).toEqual([])
  recentBookIds.value = []
  expect(search({})).toEqual(['b1'])
  expect(search({ genres: ['Love'] })).toEqual([])
})

test('categories are in the order of the edition, and recent books in the order in which they were read', async () => {
  await load([book('b1'), book('b2', { category: 'Children' }), book('b3', { category: 'Level 2' })])
  recentBookIds.value = ['b2', 'b1']
  const rows = groupPublicationsByCategory(store.getters['LibraryStore/getLibrary'], store)
  expect(
    rows.map(({ categoryName, publications }) => [categoryName, ...publications.map(({ id }) => id)]),
  ).toEqual([
    ['recent', 'b2', 'b1'],
    ['Children', 'b2'],
    ['Novels', 'b1'],
    ['Level 2', 'b3'],
  ])
  expect(getBook('b2')).toMatchObject({ category: 'Children' })
  expect(getBook('b2')?.lastReadingTime).toBeUndefined()
})

test('loading an unknown library view mode fails', async () => {
  await expect(
    store.dispatch('LibraryStore/initState', { managePublicationsState: 'Users' }),
  ).rejects.toThrow('Passed wrong key for map: Users')
})

test('"actualizeSyllabus" updates an edited syllabus in the catalogue', async () => {
  loadStoreData.mockResolvedValueOnce(
    createSources([{ id: 's1', type: 'StudyCourse', name: 'Bays', author: 'Ann' }]),
  )
  await store.dispatch('LibraryStore/initStateByPublicationTypes', { publicationsTypes: ['StudyCourse'] })
  const studyCourse = { _id: 's1', name: 'Harbours', readingTime: 9, difficulty: '4.5', description: 'New' }
  await store.dispatch('LibraryStore/actualizeSyllabus', { studyCourse })
  expect(getBook('s1')).toMatchObject({
    name: 'Harbours',
    author: 'Ann',
    difficulty: 4.5,
    description: 'New',
  })
})
