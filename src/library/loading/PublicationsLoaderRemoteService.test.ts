import { beforeEach, expect, test, vi } from 'vitest'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { createResponseForTest } from '@/data/createResponseForTest'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { createRemoteCatalogueService } from '@/library/loading/PublicationsLoaderRemoteService'
import { RemoteCache } from '@/library/loading/RemoteCache'
import type { CatalogueRequest } from '@/library/loading/SourceData'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type Loader = ReturnType<typeof createRemoteCatalogueService>

const onError = vi.fn()
const request = vi.spyOn(RestClient, 'restRequest')
const wait = vi.spyOn(PromiseUtils, 'wait')
const isOnline = vi.spyOn(OnlineStatusMonitor, 'checkIsOnline')

let serverUrl: string
/** From the action to its answer; an error is a failed request. */
let answers: Record<string, unknown>
let asked: string[]

const view = (...ids: string[]) => ({
  studyGuidesView: {},
  libraryView: { en: ids.map((id) => ({ id, type: 'Book' })) },
})

/** A loader as after a new start of the application. */
function start(): Loader {
  const loader = createRemoteCatalogueService()
  loader.init({ serverUrl, mode: 'reader' })
  return loader
}

async function load(loader: Loader, options: Partial<CatalogueRequest> = {}) {
  asked = []
  return loader.getPublicationsData({ publicationsTypes: ['Book', 'Collection'], ...options }, onError)
}

beforeEach(() => {
  vi.clearAllMocks()
  serverUrl = `https://${crypto.randomUUID()}.test/`
  answers = { libraryViewHash: { hash: 'one' }, studyGuidesView: view('a') }
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    indexDB: true,
    filesystem: false,
    hasTouchEvents: false,
  })
  wait.mockResolvedValue()
  isOnline.mockReturnValue(true)
  request.mockImplementation(async (_method, _controller, action) => {
    asked.push(String(action))
    const data = structuredClone(answers[String(action)])
    if (data instanceof Error) throw data
    return createResponseForTest(data)
  })
})

test('the library is downloaded only when the server has another one', async () => {
  const loader = start()
  const [first, second] = await Promise.all([load(loader), load(loader, { forceRemote: true })])
  expect(asked.filter((action) => action === 'studyGuidesView')).toHaveLength(1)
  expect(first.publicationsData.en).toEqual([{ id: 'a', type: 'Book', assetsSource: 'remote' }])
  expect(second.publicationsData.en).toBe(first.publicationsData.en)

  await expect.poll(async () => (await load(start()), asked)).toEqual([])
  const refreshed = await load(loader, { forceRemote: true })
  expect(asked).toEqual(['libraryViewHash'])
  expect(refreshed.publicationsData.en).toBe(first.publicationsData.en)

  Object.assign(answers, { libraryViewHash: { hash: 'two' }, studyGuidesView: view('a', 'b') })
  expect((await load(loader, { forceRemote: true })).publicationsData.en).toHaveLength(2)
  expect(asked).toEqual(['libraryViewHash', 'studyGuidesView'])
})

test('a hash that comes after the first library may be that of a newer one: the next refresh asks again', async () => {
  const naming = PromiseUtils.createDeferred<Awaited<ReturnType<typeof RestClient.restRequest>>>()
  request.mockReturnValueOnce(naming.promise)
  const loader = start()
  expect((await load(loader)).publicationsData.en).toHaveLength(1)
  naming.resolve(createResponseForTest({ hash: 'two' }))
  Object.assign(answers, { libraryViewHash: { hash: 'two' }, studyGuidesView: view('a', 'b') })
  expect((await load(loader, { forceRemote: true })).publicationsData.en).toHaveLength(2)
})

test('an answer without a usable book is not kept', async () => {
  Object.assign(answers, { studyGuidesView: { libraryView: { en: [7, { id: 7, type: 'Book' }], fr: 'x' } } })
  expect(await load(start())).toMatchObject({ isIncomplete: true })
  Object.assign(answers, { studyGuidesView: view('a') })
  expect((await load(start())).publicationsData.en).toHaveLength(1)
})

test.each([
  ['hash', { libraryViewHash: new Error('status code 400') }, 5],
  ['view', { libraryViewHash: { hash: 'two' }, studyGuidesView: new Error('status code 400') }, 30],
])('a %s that cannot be had leaves the library on the device as it is', async (_, failures, pauses) => {
  const loader = start()
  const before = await load(loader)
  Object.assign(answers, failures)
  const after = await load(loader, { forceRemote: true })
  expect(after).toMatchObject({ isIncomplete: false })
  expect(after.publicationsData.en).toBe(before.publicationsData.en)
  expect(onError.mock.calls).toEqual([[expect.any(Error), 'LibraryStore.RemoteBooks.notFound']])
  expect(wait.mock.calls).toEqual(Array(pauses).fill([5000]))

  Object.assign(answers, { libraryViewHash: { hash: 'two' }, studyGuidesView: view('b') })
  expect((await load(loader, { forceRemote: true })).publicationsData.en).toMatchObject([{ id: 'b' }])
})

test('a library without publications is asked for again and not kept', async () => {
  answers.studyGuidesView = { libraryView: { en: [] } }
  expect((await load(start())).publicationsData).toEqual({})
  expect(asked.filter((action) => action === 'studyGuidesView')).toHaveLength(6)
  answers.studyGuidesView = view('a')
  expect((await load(start())).publicationsData.en).toHaveLength(1)
})

test('a damaged library on the device is downloaded anew', async () => {
  const cache = new RemoteCache()
  cache.open(serverUrl)
  await cache.save({ libraryHash: { value: 'one' }, libraryJson: {}, librarySetJson: {} })
  answers.librarySetSearch = []
  const { publicationsData } = await load(start(), { publicationsTypes: ['Book', 'LibrarySet'] })
  expect(publicationsData.en).toHaveLength(1)
})

test('offline the device answers at once, or says that it has nothing', async () => {
  const all: Partial<CatalogueRequest> = { publicationsTypes: ['Book', 'LibrarySet'], forceRemote: true }
  isOnline.mockReturnValue(false)
  answers = { libraryViewHash: new Error('Network Error'), studyGuidesView: new Error('Network Error') }
  expect(await load(start(), all)).toMatchObject({ publicationsData: {}, isIncomplete: true })
  expect(onError).toHaveBeenCalledOnce()

  isOnline.mockReturnValue(true)
  answers = { studyGuidesView: view('a'), librarySetSearch: { statusMessages: [] } }
  const loader = start()
  await load(loader, all)
  isOnline.mockReturnValue(false)
  expect((await load(loader, all)).publicationsData).toEqual({ en: [expect.objectContaining({ id: 'a' })] })
  expect(asked).toEqual([])
  expect(onError).toHaveBeenCalledOnce()
  expect(wait).not.toHaveBeenCalled()
})

test('only lists of library sets are kept', async () => {
  const sets: Partial<CatalogueRequest> = { publicationsTypes: ['LibrarySet'] }
  const loader = start()
  answers.librarySetSearch = [{ id: 'set' }]
  await load(loader, { ...sets, forceRemote: true })
  answers.librarySetSearch = { statusMessages: [{ text: { key: 'server.auth.userNotFound.error' } }] }
  expect((await load(loader, { ...sets, forceRemote: true })).publicationsData).toEqual({})
  expect((await load(loader, sets)).publicationsData.common).toMatchObject([{ id: 'set' }])
})

test('compilations and suggestions never fail a load, and stay with their user', async () => {
  const own: CatalogueRequest = {
    publicationsTypes: ['Compilation', 'SuggestedBook'],
    isSuggestionsEnabled: true,
    forceRemote: true,
  }
  const compilations = vi.spyOn(RequestService, 'request')
  compilations.mockResolvedValueOnce({ ok: true, status: 200, statusText: '', data: [{ _id: 'mine' }] })
  answers.getSuggestions = { en: [{ id: 'a' }] }
  const loader = start()
  const first = await load(loader, own)
  expect(first.publicationsData.common).toEqual([{ _id: 'mine', id: 'mine', type: 'Compilation' }])
  expect(first.suggestedBooks).toEqual({ en: [{ id: 'a' }] })

  compilations.mockRejectedValue(new Error('no answer'))
  answers.getSuggestions = { message: 'no session' }
  expect(await load(loader, own)).toEqual(first)
  await loader.clearCacheData()
  expect(await load(loader, own)).toMatchObject({ publicationsData: {}, suggestedBooks: {} })

  answers.retrieveDefaultCompilations = [{ _id: 'default' }]
  const forGuest = await load(loader, { ...own, isGuestUser: true, isSuggestionsEnabled: false })
  expect(forGuest.publicationsData.common).toMatchObject([{ id: 'default', type: 'Compilation' }])
  expect(asked).toEqual(['retrieveDefaultCompilations'])
  expect(onError).not.toHaveBeenCalled()
})

test('category information comes from the device when the server gives none', async () => {
  const loader = start()
  answers.categoryInfo = { categoryInfo: [{ category: 'Novels' }] }
  asked = []
  await loader.loadPublicationCategoryInfo()
  answers.categoryInfo = new Error('no answer')
  await expect
    .poll(() => loader.loadPublicationCategoryInfo().catch(() => undefined))
    .toEqual([{ category: 'Novels' }])
})
