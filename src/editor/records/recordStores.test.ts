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

/** The server's answers by action; an error is a failure, a function may hold its answer back. */
function answer(answers: Record<string, unknown>): void {
  request.mockImplementation(async (_method, _controller, action, data) => {
    const given = answers[String(action)]
    if (given instanceof Error) throw given
    return createResponseForTest(typeof given === 'function' ? await given(data) : given)
  })
}

function heldAnswer() {
  let give: (data: unknown) => void = () => undefined
  const promise = new Promise((resolve) => (give = resolve))
  return { answer: () => promise, give }
}

const sentTo = (action: string): unknown[] =>
  request.mock.calls.filter((call) => call[2] === action).map((call) => call[3])

beforeEach(() => {
  request.mockReset()
  openSystemExceptionToaster.mockClear()
})

test('a text that comes late changes only the record for which it was asked', async () => {
  const store = openStore()
  const field = heldAnswer()
  const all = heldAnswer()
  const profiles: Record<string, object> = { a: ada, b: ben }
  answer({
    profile: ({ authorId }: { authorId: string }) => profiles[authorId],
    generateFieldByAI: field.answer,
    generateAllAIFields: all.answer,
    saveAuthor: (author: object) => author,
  })
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'a' })
  const generations = [
    store.dispatch('ManageAuthorsStore/generateAuthorsField', 'BIO'),
    store.dispatch('ManageAuthorsStore/generateAllAuthorsFields', { id: 'a', shouldSaveData: false }),
  ]
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'b' })
  field.give('about Ada')
  all.give({ BIO: 'all about Ada' })
  await Promise.all(generations)
  expect(await store.dispatch('ManageAuthorsStore/persistAuthor')).toBe(true)
  expect(sentTo('saveAuthor')).toEqual([ben])
})

test('what is typed while a record is being saved stays, and goes with the next save', async () => {
  const store = openStore()
  const saved = heldAnswer()
  answer({ saveAuthor: saved.answer })
  store.commit('ManageAuthorsStore/setCurrentAuthor', ada)
  const saving = store.dispatch('ManageAuthorsStore/persistAuthor')
  store.commit('ManageAuthorsStore/setAuthorField', { field: 'lifePeriod', content: 'born 1815' })
  saved.give({ ...ada, BIO: 'tidied', modifiedAt: 5 })
  await saving
  expect(store.getters['ManageAuthorsStore/getCurrentAuthor']).toEqual({
    ...ada,
    BIO: 'tidied',
    modifiedAt: 5,
    lifePeriod: 'born 1815',
  })
})

test('a generated record keeps what the server alone knows of it', async () => {
  const store = openStore()
  answer({ profile: ada, generateAllAIFields: { BIO: 'new' }, saveAuthor: (author: object) => author })
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'a' })
  await store.dispatch('ManageAuthorsStore/generateAllAuthorsFields', { id: 'a', shouldSaveData: false })
  expect(sentTo('saveAuthor')).toEqual([])
  await store.dispatch('ManageAuthorsStore/persistAuthor')
  expect(sentTo('saveAuthor')).toEqual([{ ...ada, BIO: 'new' }])
})

test.each([
  ['a lost connection', new Error('gone')],
  ['a refusal', { message: 'Only administrators can do this.' }],
])('after %s a listed record is what it was, and the user is told', async (_, failure) => {
  const store = openStore()
  answer({
    generateAllAIFields: { ...sorrel, aboutAuthor: 'new' },
    saveBook: failure,
    saveAuthor: failure,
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
  expect(store.getters['ManageAuthorsStore/getCurrentAuthor']).toEqual(ada)
  await store.dispatch('ManageAuthorsStore/getAuthor', { id: 'b' })
  expect(store.getters['ManageAuthorsStore/getCurrentAuthor']).toEqual({})
  expect(await store.dispatch('ManageAuthorsStore/persistAuthor')).toBe(false)
  expect(sentTo('saveAuthor')).toHaveLength(1)
})

test('the texts of a listed book are cleared here and stored', async () => {
  const store = openStore()
  answer({ saveBook: (record: object) => record })
  store.commit('ManageBooksStore/setBooksList', [{ _id: 's', name: 'Sorrel', bookSeo: sorrel }])
  await store.dispatch('ManageBooksStore/clearBookData', { id: 's' })
  const cleared = { ...sorrel, aboutAuthor: '', briefIntroduction: '', FAQ: [] }
  expect(sentTo('saveBook')).toEqual([cleared])
  expect(store.getters['ManageBooksStore/getBooksList'][0]?.bookSeo).toEqual(cleared)
})

test('only the newest search counts; later pages are added to the first', async () => {
  const store = openStore()
  const late = heldAnswer()
  const page = (...authors: object[]) => ({ totalAuthors: 2, authors })
  answer({
    searchWithFilters: (asked: { filterText?: string; page: number }) =>
      asked.filterText ? page([ada, ben][asked.page] ?? ada) : late.answer(),
  })
  const search = (parameters: { page: number; filterText?: string }) =>
    store.dispatch('ManageAuthorsStore/searchAuthors', parameters)
  const older = search({ page: 3 })
  expect(await search({ page: 0, filterText: 'a' })).toBe(true)
  expect(await search({ page: 1, filterText: 'a' })).toBe(true)
  late.give(page(ada, ada, ada))
  expect(await older).toBe(false)
  expect(store.getters['ManageAuthorsStore/getAuthorsList']).toEqual([ada, ben])
  expect(store.getters['ManageAuthorsStore/getAuthorsAmountByFilters']).toBe(2)
})

test('questions are moved among the others, and one more is asked for with null', async () => {
  const store = openStore()
  const FAQ = [0, 1, 2, 3, 4].map((number) => ({ question: `${number}?`, answer: '' }))
  answer({ generateFAQFieldByAI: [] })
  store.commit('ManageAuthorsStore/setCurrentAuthor', { ...ada, FAQ })
  store.commit('ManageAuthorsStore/moveFAQQuestion', { index: 2, position: 1 })
  const moved = store.getters['ManageAuthorsStore/getCurrentAuthor'].FAQ ?? []
  expect(moved.map(({ question }) => question)).toEqual(['0?', '2?', '1?', '3?', '4?'])
  await store.dispatch('ManageAuthorsStore/generateAuthorsFAQQuestion')
  expect(request.mock.lastCall?.slice(2)).toEqual([
    'generateFAQFieldByAI',
    { authorName: 'Ada', faq: moved, questionIndex: null },
    { timeout: 100_000 },
  ])
})
