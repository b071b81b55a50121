import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { RootStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { RequestService } from '@/data/RequestService'
import { BookRecord } from '@/library/records/BookRecord'
import { RecentBookStore } from '@/library/RecentBookStore'

const request = vi.spyOn(RequestService, 'request')
const createResponse = (data: unknown, ok = true): ServiceResponse => ({
  ok,
  status: 200,
  statusText: 'OK',
  data,
})
const book = (publicationId: string, lastOpenedAt: number) => ({
  publicationId,
  publicationType: 'Book',
  lastOpenedAt,
})
const compilation = (compilationId: string, lastOpenedAt: number) => ({
  compilationId,
  publicationType: 'Compilation',
  lastOpenedAt,
})

let store: RootStore
const userId = ref('guest')
let now: number

/** The catalogue contains every id except "unknown". Ids that begin with "c" belong to compilations. */
function createStore(inIframe = false): RootStore {
  const findRecord = (id: string) => {
    const type = id.startsWith('c') ? ('Compilation' as const) : ('Book' as const)
    return id === 'unknown' ? null : new BookRecord({ id, type, name: `The ${id}` })
  }
  return createStoreForTest({
    RecentBookStore,
    ContextStore: { getters: { inIframe: () => inIframe } },
    LibraryStore: { getters: { getPublicationBySlugWithFallbackById: () => findRecord } },
    UserStore: { getters: { getUserId: () => userId.value, isAuthenticated: () => true } },
  })
}

const open = (publicationId: string) =>
  store.dispatch('RecentBookStore/addRecentItem', { publicationId, appMode: 'reader' })
const fill = (recentBooks?: object) =>
  store.dispatch('RecentBookStore/fillRecentItemStore', { appMode: 'reader', recentBooks })
const getLastId = () => store.getters['RecentBookStore/getLastRecentBookItem']?.id
const getBookIds = () => store.getters['RecentBookStore/getRecentBookIds']

beforeEach(() => {
  now = 0
  request.mockReset()
  request.mockImplementation(async () => createResponse({ lastOpenedAt: ++now }) as ServiceResponse<never>)
  UnifiedSettingService.clearGroup('recentBookDumpData')
  store = createStore()
})

test('the four books that were opened last are saved, and available at the next start', async () => {
  for (const id of ['a', 'b', 'd', 'e', 'f', 'd']) await open(id)
  expect(getBookIds()).toEqual(['d', 'f', 'e', 'b'])
  expect(request).toHaveBeenLastCalledWith(
    'post',
    'UserPublication',
    'update',
    { userPublication: { publicationType: 'Book', publicationId: 'd' } },
    { forceOnline: false },
  )
  const savedEntries = UnifiedSettingService.getSetting('recentBookDumpData', 'recentItems') as object[]
  await UnifiedSettingService.setSetting('recentBookDumpData', 'recentItems', [null, ...savedEntries])
  store = createStore()
  void store.dispatch('RecentBookStore/fillRecentBooksFromDb')
  expect(store.getters['RecentBookStore/getRecentBooks']).toMatchObject([
    { publicationId: 'd', name: 'The d', lastReadingTime: 6, assetsSource: 'remote' },
    { publicationId: 'f' },
    { publicationId: 'e' },
    { publicationId: 'b' },
  ])
  expect(getLastId()).toBe('d')
})

test('if the publication that was opened last is removed, the one before it takes its place', async () => {
  for (const id of ['c1', 'a', 'b']) await open(id)
  const remove = (publicationId: string) =>
    store.dispatch('RecentBookStore/removeRecentItem', { publicationId, appMode: 'reader' })
  await remove('b')
  expect(getLastId()).toBe('a')
  await remove('a')
  expect(getLastId()).toBe('c1')
  expect(UnifiedSettingService.getSetting('recentBookDumpData', 'recentItems')).toEqual([])
})

test('loading the recent publications replaces only the lists that have changed', async () => {
  await fill({ books: [book('a', 5), book('unknown', 3)], compilations: [compilation('c1', 4)] })
  expect(getLastId()).toBe('a')
  expect(store.getters['RecentBookStore/getRecentBooks']).toHaveLength(1)
  const commits = vi.fn()
  store.subscribe(commits)
  request.mockResolvedValue(createResponse({ books: [book('a', 5), book('unknown', 3)], compilations: [] }))
  await fill()
  expect(commits).not.toHaveBeenCalled()
  const oldEntry = { compilationId: 'c2', type: 'Compilation', lastOpenedAt: 9 }
  await fill({ books: [book('a', 5), book('unknown', 3)], compilations: [oldEntry, compilation('c1', 4)] })
  expect(commits).toHaveBeenCalledTimes(2)
  expect(store.getters['RecentBookStore/getCompilations']().map(({ id }) => id)).toEqual(['c2', 'c1'])
  expect(getLastId()).toBe('c2')
})

test('"getLastRecentBookItem" skips books that are not in the catalogue, but returns null if a compilation is missing', async () => {
  await fill({ books: [book('unknown', 5), book('a', 3)] })
  expect([getLastId(), store.getters['RecentBookStore/getLastRecentBook']?.id]).toEqual(['a', 'a'])
  await fill({ books: [book('a', 3)], compilations: [compilation('unknown', 9)] })
  expect(getLastId()).toBeUndefined()
})

test('no recent book is added if it is unknown, if the application is in an iframe or if saving fails', async () => {
  await open('unknown')
  store = createStore(true)
  await open('a')
  expect(request).not.toHaveBeenCalled()
  store = createStore()
  request.mockResolvedValue(createResponse(null, false))
  await expect(open('a')).rejects.toThrow('not changed')
  expect(getBookIds()).toEqual([])
})

test("a guest's recent books that load after a sign-in do not replace those of the user", async () => {
  const pending = PromiseUtils.createDeferred<ServiceResponse<never>>()
  request.mockReturnValueOnce(pending.promise)
  const loading = fill()
  userId.value = 'ann'
  await fill({ books: [book('a', 5)] })
  pending.resolve(createResponse({ books: [book('b', 9)] }) as ServiceResponse<never>)
  await loading
  expect(getBookIds()).toEqual(['a'])
})
