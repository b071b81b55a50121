import { beforeEach, expect, test, vi } from 'vitest'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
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
/** The response to each action of the server. If it is an error, the request fails. */
let responses: Record<string, unknown>
let requestedActions: string[]

const createView = (...ids: string[]) => ({
  studyGuidesView: {},
  libraryView: { en: ids.map((id) => ({ id, type: 'Book' })) },
})

/** Creates a loader without anything in memory, as after a start of the application. */
function createLoader(): Loader {
  const loader = createRemoteCatalogueService()
  loader.init({ serverUrl, mode: 'reader' })
  return loader
}

async function load(loader: Loader, options: Partial<CatalogueRequest> = {}) {
  requestedActions = []
  return loader.getPublicationsData({ publicationsTypes: ['Book', 'Collection'], ...options }, onError)
}

beforeEach(() => {
  vi.clearAllMocks()
  serverUrl = `https://${crypto.randomUUID()}.test/`
  responses = { libraryViewHash: { hash: 'one' }, studyGuidesView: createView('a') }
  vi.spyOn(FeatureDetectorService, 'getDetections').mockResolvedValue({
    indexDB: true,
    filesystem: false,
    hasTouchEvents: false,
  })
  wait.mockResolvedValue()
  isOnline.mockReturnValue(true)
  request.mockImplementation(async (_method, _controller, action) => {
    requestedActions.push(String(action))
    const data = structuredClone(responses[String(action)])
    if (data instanceof Error) throw data
    return createResponseForTest(data)
  })
})

test('the library is downloaded again only if its hash has changed', async () => {
  const loader = createLoader()
  const [first, second] = await Promise.all([load(loader), load(loader, { forceRemote: true })])
  expect(requestedActions.filter((action) => action === 'studyGuidesView')).toHaveLength(1)
  expect(first.publicationsData.en).toEqual([{ id: 'a', type: 'Book', assetsSource: 'remote' }])
  expect(second.publicationsData.en).toBe(first.publicationsData.en)

  await expect.poll(async () => (await load(createLoader()), requestedActions)).toEqual([])
  const refreshed = await load(loader, { forceRemote: true })
  expect(requestedActions).toEqual(['libraryViewHash'])
  expect(refreshed.publicationsData.en).toBe(first.publicationsData.en)

  Object.assign(responses, { libraryViewHash: { hash: 'two' }, studyGuidesView: createView('a', 'b') })
  expect((await load(loader, { forceRemote: true })).publicationsData.en).toHaveLength(2)
  expect(requestedActions).toEqual(['libraryViewHash', 'studyGuidesView'])
})

test('if the hash of the library arrives only after the first download, the next refresh downloads the library again', async () => {
  const hashResponse = PromiseUtils.createDeferred<Awaited<ReturnType<typeof RestClient.restRequest>>>()
  request.mockReturnValueOnce(hashResponse.promise)
  const loader = createLoader()
  expect((await load(loader)).publicationsData.en).toHaveLength(1)
  hashResponse.resolve(createResponseForTest({ hash: 'two' }))
  Object.assign(responses, { libraryViewHash: { hash: 'two' }, studyGuidesView: createView('a', 'b') })
  expect((await load(loader, { forceRemote: true })).publicationsData.en).toHaveLength(2)
})

test('a library without a usable book is not cached', async () => {
  Object.assign(responses, {
    studyGuidesView: { libraryView: { en: [7, { id: 7, type: 'Book' }], fr: 'x' } },
  })
  expect(await load(createLoader())).toMatchObject({ isIncomplete: true })
  Object.assign(responses, { studyGuidesView: createView('a') })
  expect((await load(createLoader())).publicationsData.en).toHaveLength(1)
})

test.each([
  ['hash', { libraryViewHash: new Error('status code 400') }, 5],
  ['library', { libraryViewHash: { hash: 'two' }, studyGuidesView: new Error('status code 400') }, 30],
])(
  'if the request for the %s keeps failing, the cached library is returned',
  async (_title, failures, retryCount) => {
    const loader = createLoader()
    const before = await load(loader)
    Object.assign(responses, failures)
    const after = await load(loader, { forceRemote: true })
    expect(after).toMatchObject({ isIncomplete: false })
    expect(after.publicationsData.en).toBe(before.publicationsData.en)
    expect(onError.mock.calls).toEqual([[expect.any(Error), 'LibraryStore.RemoteBooks.notFound']])
    expect(wait.mock.calls).toEqual(Array(retryCount).fill([5000]))

    Object.assign(responses, { libraryViewHash: { hash: 'two' }, studyGuidesView: createView('b') })
    expect((await load(loader, { forceRemote: true })).publicationsData.en).toMatchObject([{ id: 'b' }])
  },
)

test('an empty library is requested five more times and not cached', async () => {
  responses.studyGuidesView = { libraryView: { en: [] } }
  expect((await load(createLoader())).publicationsData).toEqual({})
  expect(requestedActions.filter((action) => action === 'studyGuidesView')).toHaveLength(6)
  responses.studyGuidesView = createView('a')
  expect((await load(createLoader())).publicationsData.en).toHaveLength(1)
})

test('a damaged library in the cache is replaced by a download', async () => {
  const cache = new RemoteCache()
  cache.open(serverUrl)
  await cache.save({ libraryHash: { value: 'one' }, libraryJson: {}, librarySetJson: {} })
  responses.librarySetSearch = []
  const { publicationsData } = await load(createLoader(), { publicationsTypes: ['Book', 'LibrarySet'] })
  expect(publicationsData.en).toHaveLength(1)
})

test('offline, the cached data is returned immediately, and missing data is reported', async () => {
  const fullRequest: Partial<CatalogueRequest> = {
    publicationsTypes: ['Book', 'LibrarySet'],
    forceRemote: true,
  }
  isOnline.mockReturnValue(false)
  responses = { libraryViewHash: new Error('Network Error'), studyGuidesView: new Error('Network Error') }
  expect(await load(createLoader(), fullRequest)).toMatchObject({ publicationsData: {}, isIncomplete: true })
  expect(onError).toHaveBeenCalledOnce()

  isOnline.mockReturnValue(true)
  responses = { studyGuidesView: createView('a'), librarySetSearch: { statusMessages: [] } }
  const loader = createLoader()
  await load(loader, fullRequest)
  isOnline.mockReturnValue(false)
  expect((await load(loader, fullRequest)).publicationsData).toEqual({
    en: [expect.objectContaining({ id: 'a' })],
  })
  expect(requestedActions).toEqual([])
  expect(onError).toHaveBeenCalledOnce()
  expect(wait).not.toHaveBeenCalled()
})

test('if a refresh fails but nothing is missing, the user sees no error', async () => {
  const loader = createLoader()
  const { publicationsData } = await load(loader)
  request.mockRejectedValueOnce({ type: ErrorTypes.NETWORK_ERROR })
  const refreshed = await load(loader, { forceRemote: true })
  expect(refreshed).toMatchObject({ publicationsData, isIncomplete: false })
  expect(onError).not.toHaveBeenCalled()
})

test('a refused request leaves the cached library sets unchanged', async () => {
  const setsRequest: Partial<CatalogueRequest> = { publicationsTypes: ['LibrarySet'] }
  const loader = createLoader()
  responses.librarySetSearch = [{ id: 'set' }]
  await load(loader, { ...setsRequest, forceRemote: true })
  responses.librarySetSearch = { statusMessages: [{ text: { key: 'server.auth.userNotFound.error' } }] }
  expect((await load(loader, { ...setsRequest, forceRemote: true })).publicationsData).toEqual({})
  expect((await load(loader, setsRequest)).publicationsData.common).toMatchObject([{ id: 'set' }])
})

test('if compilations and suggestions cannot be loaded, the last ones of the same user are returned', async () => {
  const userRequest: CatalogueRequest = {
    publicationsTypes: ['Compilation', 'SuggestedBook'],
    isSuggestionsEnabled: true,
    forceRemote: true,
  }
  const compilations = vi.spyOn(RequestService, 'request')
  compilations.mockResolvedValueOnce({ ok: true, status: 200, statusText: '', data: [{ _id: 'mine' }] })
  responses.getSuggestions = { en: [{ id: 'a' }] }
  const loader = createLoader()
  const first = await load(loader, userRequest)
  expect(first.publicationsData.common).toEqual([{ _id: 'mine', id: 'mine', type: 'Compilation' }])
  expect(first.suggestedBooks).toEqual({ en: [{ id: 'a' }] })

  compilations.mockRejectedValue(new Error('no response'))
  responses.getSuggestions = { message: 'no session' }
  expect(await load(loader, userRequest)).toEqual(first)
  await loader.clearCacheData()
  expect(await load(loader, userRequest)).toMatchObject({ publicationsData: {}, suggestedBooks: {} })

  responses.retrieveDefaultCompilations = [{ _id: 'default' }]
  const forGuest = await load(loader, { ...userRequest, isGuestUser: true, isSuggestionsEnabled: false })
  expect(forGuest.publicationsData.common).toMatchObject([{ id: 'default', type: 'Compilation' }])
  expect(requestedActions).toEqual(['retrieveDefaultCompilations'])
  expect(onError).not.toHaveBeenCalled()
})

test('if a guest signs in while the default compilations are loading, they are not kept as those of the user', async () => {
  const loader = createLoader()
  Object.assign(responses, { studyMaterials: new Error('status code 400'), retrieveDefaultCompilations: [] })
  wait.mockImplementationOnce(async () => {
    loader.clearUserResponses()
    responses.studyMaterials = {}
    responses.retrieveDefaultCompilations = [{ _id: 'default' }]
  })
  const guestRequest: Partial<CatalogueRequest> = {
    publicationsTypes: ['StudyGuide', 'Compilation'],
    isGuestUser: true,
  }
  expect((await load(loader, guestRequest)).publicationsData.common).toMatchObject([{ id: 'default' }])

  vi.spyOn(RequestService, 'request').mockRejectedValue(new Error('no response'))
  expect((await load(loader, { publicationsTypes: ['Compilation'] })).publicationsData).toEqual({})
})

test('category information without a category is left out, and null counts as missing', async () => {
  responses.categoryInfo = { categoryInfo: [null, {}, { category: 'Novels', quotes: null }] }
  expect(await createLoader().loadPublicationCategoryInfo()).toEqual([{ category: 'Novels' }])
})

test('the category information is read from the cache if its request fails', async () => {
  const loader = createLoader()
  responses.categoryInfo = { categoryInfo: [{ category: 'Novels' }] }
  requestedActions = []
  await loader.loadPublicationCategoryInfo()
  responses.categoryInfo = new Error('no response')
  await expect
    .poll(() => loader.loadPublicationCategoryInfo().catch(() => undefined))
    .toEqual([{ category: 'Novels' }])
})
