import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { createResponseForTest } from '@/data/createResponseForTest'
import { RestClient } from '@/data/RestClient'
import { ManageAuthorsStore } from '@/editor/records/ManageAuthorsStore'
import { ManageBooksStore } from '@/editor/records/ManageBooksStore'

const openSystemExceptionToaster = vi.fn(async () => undefined)
const request = vi.spyOn(RestClient, 'restRequest')

const ada = { _id: 'a', name: 'Ada', slug: 'ada', image: 'ada.png', BIO: 'old', hidden: 7 }
const ben = { _id: 'b', name: 'Ben', BIO: 'about Ben' }
const sorrel = { _id: 'seo-s', publicationId: 's', name: 'Sorrel', aboutAuthor: 'old', FAQ: [] }

const openStore = () =>
  createStoreForTest({
    ManageAuthorsStore,
    ManageBooksStore,
    ManagePopupStore: { actions: { openSystemExceptionToaster } },
  })

/** Sets the responses of the server, by action. Errors are thrown, and functions receive the data of the request. */
function setResponses(responses: Record<string, unknown>): void {
  request.mockImplementation(async (_method, _controller, action, data) => {
    const response = responses[String(action)]
    if (response instanceof Error) throw response
    return createResponseForTest(typeof response === 'function' ? await response(data) : response)
  })
}

function createSlowResponse() {
  const { promise, resolve } = Promise.withResolvers<unknown>()
  return { respond: () => promise, resolve }
}

const getRequestsTo = (action: string): unknown[] =>
  request.mock.calls.filter((call) => call[2] === action).map((call) => call[3])

beforeEach(() => {
  request.mockReset()
  openSystemExceptionToaster.mockClear()
})

test('generated texts and images that arrive after another record was opened do not change that record', async () => {
  const store = openStore()
  const fieldResponse = createSlowResponse()
  const allFieldsResponse = createSlowResponse()
  const questionsResponse = createSlowResponse()
  const imageResponse = createSlowResponse()
  const profiles: Record<string, object> = { a: ada, b: ben }
  setResponses({
    // A copy, because the store changes the record that it receives.
    profile: ({ authorId }: { authorId: string }) => ({ ...profiles[authorId] }),
    generateFieldByAI: fieldResponse.respond,
    generateAllAIFields: allFieldsResponse.respond,
    generateFAQFieldByAI: questionsResponse.respond,
    uploadAuthorImage: imageResponse.respond,
    saveAuthor: (author: object) => author,
  })
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'a' })
  const generations = [
    store.dispatch('ManageAuthorsStore/generateAuthorsField', 'BIO'),
    store.dispatch('ManageAuthorsStore/generateAllAuthorsFields', { id: 'a', shouldSaveData: false }),
    store.dispatch('ManageAuthorsStore/generateAuthorsFAQQuestion'),
    store.dispatch('ManageAuthorsStore/uploadAuthorImage', new File([], 'ada.png')),
  ]
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'b' })
  fieldResponse.resolve('about Ada')
  allFieldsResponse.resolve({ BIO: 'all about Ada' })
  questionsResponse.resolve([{ question: 'Who was Ada?', answer: '' }])
  imageResponse.resolve({ imageName: 'ada.png' })
  await Promise.all(generations)
  expect(await store.dispatch('ManageAuthorsStore/persistAuthor')).toBe(true)
  expect(getRequestsTo('saveAuthor')).toEqual([ben])
})

test('a record that arrives after another one was opened is not shown', async () => {
  const store = openStore()
  const adaResponse = createSlowResponse()
  setResponses({
    profile: ({ authorId }: { authorId: string }) => (authorId === 'a' ? adaResponse.respond() : ben),
  })
  const loading = store.dispatch('ManageAuthorsStore/getAuthor', { id: 'a' })
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'b' })
  adaResponse.resolve(ada)
  await loading
  expect(store.getters['ManageAuthorsStore/getCurrentAuthor']).toEqual(ben)
})

test('changes that are made while a record is being saved are kept', async () => {
  const store = openStore()
  const saveResponse = createSlowResponse()
  setResponses({ saveAuthor: saveResponse.respond })
  store.commit('ManageAuthorsStore/setCurrentAuthor', ada)
  const saving = store.dispatch('ManageAuthorsStore/persistAuthor')
  store.commit('ManageAuthorsStore/setAuthorField', { field: 'lifePeriod', content: 'born 1815' })
  saveResponse.resolve({ ...ada, BIO: 'changed by the server', modifiedAt: 5 })
  await saving
  expect(store.getters['ManageAuthorsStore/getCurrentAuthor']).toEqual({
    ...ada,
    BIO: 'changed by the server',
    modifiedAt: 5,
    lifePeriod: 'born 1815',
  })
})

test('generating all texts of a record keeps its other fields, even if they change in the meantime', async () => {
  const store = openStore()
  const response = createSlowResponse()
  setResponses({
    profile: ada,
    generateAllAIFields: response.respond,
    saveAuthor: (author: object) => author,
  })
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'a' })
  const generation = store.dispatch('ManageAuthorsStore/generateAllAuthorsFields', {
    id: 'a',
    shouldSaveData: false,
  })
  store.commit('ManageAuthorsStore/setAuthorField', { field: 'lifePeriod', content: 'born 1815' })
  response.resolve({ BIO: 'new' })
  await generation
  expect(getRequestsTo('saveAuthor')).toEqual([])
  await store.dispatch('ManageAuthorsStore/persistAuthor')
  expect(getRequestsTo('saveAuthor')).toEqual([{ ...ada, BIO: 'new', lifePeriod: 'born 1815' }])
})

test.each([
  ['a lost connection', new Error('gone')],
  ['a refusal', { message: 'Only administrators can do this.' }],
])('after %s, records stay unchanged and an error message is shown', async (_title, failure) => {
  const store = openStore()
  setResponses({
    generateAllAIFields: { ...sorrel, aboutAuthor: 'new' },
    saveBook: failure,
    saveAuthor: failure,
    deleteAuthorImage: failure,
    profile: failure,
  })
  const rows = [{ _id: 's', name: 'Sorrel', bookSeo: sorrel }]
  store.commit('ManageBooksStore/setBooksList', rows)
  await store.dispatch('ManageBooksStore/generateAllBookFields', { id: 's' })
  await store.dispatch('ManageBooksStore/clearBookData', { id: 's' })
  expect(store.getters['ManageBooksStore/getBooksList']).toEqual(rows)
  expect(openSystemExceptionToaster).toHaveBeenCalledTimes(2)

  store.commit('ManageAuthorsStore/setCurrentAuthor', ada)
  expect(await store.dispatch('ManageAuthorsStore/persistAuthor')).toBe(false)
  await store.dispatch('ManageAuthorsStore/removeAuthorImage')
  expect(store.getters['ManageAuthorsStore/getCurrentAuthor']).toEqual(ada)
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'b' })
  expect(store.getters['ManageAuthorsStore/getCurrentAuthor']).toEqual({})
  expect(await store.dispatch('ManageAuthorsStore/persistAuthor')).toBe(false)
  expect(getRequestsTo('saveAuthor')).toHaveLength(1)
})

test('if a book in the list is cleared, its texts are deleted in the list and on the server', async () => {
  const store = openStore()
  setResponses({ saveBook: (record: object) => record })
  store.commit('ManageBooksStore/setBooksList', [{ _id: 's', name: 'Sorrel', bookSeo: sorrel }])
  await store.dispatch('ManageBooksStore/clearBookData', { id: 's' })
  const cleared = { ...sorrel, aboutAuthor: '', briefIntroduction: '', FAQ: [] }
  expect(getRequestsTo('saveBook')).toEqual([cleared])
  expect(store.getters['ManageBooksStore/getBooksList'][0]?.bookSeo).toEqual(cleared)
})

test('further pages of a search are added to the list, and the response of an older search is ignored', async () => {
  const store = openStore()
  const lateResponse = createSlowResponse()
  const createPage = (...authors: object[]) => ({ totalAuthors: 2, authors })
  setResponses({
    searchWithFilters: ({ filterText, page }: { filterText?: string; page: number }) =>
      filterText ? createPage([ada, ben][page] ?? ada) : lateResponse.respond(),
  })
  const search = (parameters: { page: number; filterText?: string }) =>
    store.dispatch('ManageAuthorsStore/searchAuthors', parameters)
  const olderSearch = search({ page: 3 })
  expect(await search({ page: 0, filterText: 'a' })).toBe(true)
  expect(await search({ page: 1, filterText: 'a' })).toBe(true)
  lateResponse.resolve(createPage(ada, ada, ada))
  expect(await olderSearch).toBe(false)
  expect(store.getters['ManageAuthorsStore/getAuthorsList']).toEqual([ada, ben])
  expect(store.getters['ManageAuthorsStore/getAuthorsAmountByFilters']).toBe(2)
})

test('a question can be moved to another position in the F.A.Q.', () => {
  const store = openStore()
  const FAQ = [0, 1, 2, 3, 4].map((number) => ({ question: `${number}?`, answer: '' }))
  store.commit('ManageAuthorsStore/setCurrentAuthor', { ...ada, FAQ })
  store.commit('ManageAuthorsStore/moveFAQQuestion', { index: 2, position: 1 })
  const moved = store.getters['ManageAuthorsStore/getCurrentAuthor'].FAQ ?? []
  expect(moved.map(({ question }) => question)).toEqual(['0?', '2?', '1?', '3?', '4?'])
})

test('the request to generate one more question contains the existing ones, and the index null', async () => {
  const store = openStore()
  const FAQ = [{ question: 'Who?', answer: '' }]
  setResponses({ generateFAQFieldByAI: [] })
  store.commit('ManageAuthorsStore/setCurrentAuthor', { ...ada, FAQ })
  await store.dispatch('ManageAuthorsStore/generateAuthorsFAQQuestion')
  expect(request.mock.lastCall?.slice(2)).toEqual([
    'generateFAQFieldByAI',
    { authorName: 'Ada', faq: FAQ, questionIndex: null },
    { timeout: 100_000 },
  ])
})
