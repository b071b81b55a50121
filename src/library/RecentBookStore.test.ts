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
const answer = (data: unknown, ok = true): ServiceResponse => ({ ok, status: 200, statusText: 'OK', data })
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

/** All ids but "unknown" are in the catalogue; those of compilations begin with "c". */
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
const lastId = () => store.getters['RecentBookStore/getLastRecentBookItem']?.id
const bookIds = () => store.getters['RecentBookStore/getRecentBookIds']

beforeEach(() => {
  now = 0
  request.mockReset()
  request.mockImplementation(async () => answer({ lastOpenedAt: ++now }) as ServiceResponse<never>)
  UnifiedSettingService.clearGroup('recentBookDumpData')
  store = createStore()
})

test('the newest four books stay, also for a start without the server', async () => {
  for (const id of ['a', 'b', 'd', 'e', 'f', 'd']) await open(id)
  expect(bookIds()).toEqual(['d', 'f', 'e', 'b'])
  expect(request).toHaveBeenLastCalledWith(
    'post',
    'UserPublication',
    'update',
    { userPublication: { publicationType: 'Book', publicationId: 'd' } },
    { forceOnline: false },
  )
  const kept = UnifiedSettingService.getSetting('recentBookDumpData', 'recentItems') as object[]
  await UnifiedSettingService.setSetting('recentBookDumpData', 'recentItems', [null, ...kept])
  store = createStore()
  void store.dispatch('RecentBookStore/fillRecentBooksFromDb')
  expect(store.getters['RecentBookStore/getRecentBooks']).toMatchObject([
    { publicationId: 'd', name: 'The d', lastReadingTime: 6, assetsSource: 'remote' },
    { publicationId: 'f' },
    { publicationId: 'e' },
    { publicationId: 'b' },
  ])
  expect(lastId()).toBe('d')
})

test('a removed publication gives its place to the newest of the others', async () => {
  for (const id of ['c1', 'a', 'b']) await open(id)
  const remove = (publicationId: string) =>
    store.dispatch('RecentBookStore/removeRecentItem', { publicationId, appMode: 'reader' })
  await remove('b')
  expect(lastId()).toBe('a')
  await remove('a')
  expect(lastId()).toBe('c1')
  expect(UnifiedSettingService.getSetting('recentBookDumpData', 'recentItems')).toEqual([])
})

test('a refill replaces only the lists that have changed', async () => {
  await fill({ books: [book('a', 5), book('unknown', 3)], compilations: [compilation('c1', 4)] })
  expect(lastId()).toBe('a')
  expect(store.getters['RecentBookStore/getRecentBooks']).toHaveLength(1)
  const commits = vi.fn()
  store.subscribe(commits)
  request.mockResolvedValue(answer({ books: [book('a', 5), book('unknown', 3)], compilations: [] }))
  await fill()
  expect(commits).not.toHaveBeenCalled()
  const old = { compilationId: 'c2', type: 'Compilation', lastOpenedAt: 9 }
  await fill({ books: [book('a', 5), book('unknown', 3)], compilations: [old, compilation('c1', 4)] })
  expect(commits).toHaveBeenCalledTimes(2)
  expect(store.getters['RecentBookStore/getCompilations']().map(({ id }) => id)).toEqual(['c2', 'c1'])
  expect(lastId()).toBe('c2')
})

test('a book that is gone gives way to the one before it, a compilation only comes later', async () => {
  await fill({ books: [book('unknown', 5), book('a', 3)] })
  expect([lastId(), store.getters['RecentBookStore/getLastRecentBook']?.id]).toEqual(['a', 'a'])
  await fill({ books: [book('a', 3)], compilations: [compilation('unknown', 9)] })
  expect(lastId()).toBeUndefined()
})

test('nothing changes without the catalogue, a taker of the request or a page of its own', async () => {
  await open('unknown')
  store = createStore(true)
  await open('a')
  expect(request).not.toHaveBeenCalled()
  store = createStore()
  request.mockResolvedValue(answer(null, false))
  await expect(open('a')).rejects.toThrow('not changed')
  expect(bookIds()).toEqual([])
})

test('late recent books of a guest do not replace those of the user who has signed in', async () => {
  const pending = PromiseUtils.createDeferred<ServiceResponse<never>>()
  request.mockReturnValueOnce(pending.promise)
  const loading = fill()
  userId.value = 'ann'
  await fill({ books: [book('a', 5)] })
  pending.resolve(answer({ books: [book('b', 9)] }) as ServiceResponse<never>)
  await loading
  expect(bookIds()).toEqual(['a'])
})
