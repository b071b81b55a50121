/*
 * Exercises the compilation actions over real HTTP, against one back end that starts once and
 * serves all the tests. `beforeAll` opens two sessions, one for an experienced user and one
 * created without a user id, and `call` sends each request with the `runId` of one of them, or
 * with an empty one. The tests share the stored documents, so the last one removes the compilation
 * it has created.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { createProviderToken } from '../sessions/createProviderToken'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
let userRunId: string
let guestRunId: string

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  userRunId = (await createSession(server.services, experiencedUserId)).runId
  guestRunId = (await createSession(server.services)).runId
}, 60_000)
afterAll(() => server.close())

async function call<T>(
  action: string,
  RunId: string,
  query = {},
  body?: unknown,
): Promise<T & { message?: string }> {
  // `RunId` comes after the spread, so a field of the same name in `query` cannot replace it.
  // Refusals also arrive with status 200, so tests recognise them by the field `message`.
  const url = `${server.origin}/server/rest/compilations/${action}?${new URLSearchParams({ ...query, RunId })}`
  const response = await fetch(url, body === undefined ? {} : { method: 'POST', body: JSON.stringify(body) })
  expect(response.status).toBe(200)
  return (await response.json()) as T & { message?: string }
}

test('guests can read the default compilations, but no others', async () => {
  const defaultCompilations = await call<CompilationDocument[]>('retrieveDefaultCompilations', '')
  expect(defaultCompilations.map(({ title }) => title)).toEqual(['Bread at night'])
  // The defaults keep the types free of `undefined`. With an empty list, `id` would be '' and
  // `items` [].
  const [{ _id: id = '', items = [] } = {}] = defaultCompilations
  expect(await call('getCompilationById', guestRunId, { id })).toMatchObject({ title: 'Bread at night' })
  // The added id belongs to no default compilation. The result must equal `items`, which proves
  // both that this id is left out and that the requested order is kept.
  const selectionsIds = JSON.stringify([...items, 'compitem-harbour-1'])
  const foundItems = await call<CompilationItemDocument[]>('getSelectionsByIds', guestRunId, {
    selectionsIds,
  })
  expect(foundItems.map(({ _id }) => _id)).toEqual(items)
  expect(await call('getCompilationById', guestRunId, { id: 'compilation-harbour' })).toHaveProperty(
    'message',
  )
})

test('a new account gets copies of the default compilations', async () => {
  const access_token = createProviderToken(server.services.state, 'newcomer')
  const body = JSON.stringify({ access_token })
  // Signing in creates the account, so this request has no `RunId` yet and cannot use `call`.
  const response = await fetch(`${server.origin}/server/rest/session/oauth`, { method: 'POST', body })
  const { runId } = (await response.json()) as { runId: string }
  const [defaultCompilation] = await call<CompilationDocument[]>('retrieveDefaultCompilations', '')
  const ownCompilations = await call<CompilationDocument[]>('getAllCompilations', runId)
  const { _id, title, slug, wordsCount, selectionsCount } = defaultCompilation ?? {}
  const copiedFields = { _id, title, slug, wordsCount, selectionsCount }
  // `toMatchObject` also compares the length of arrays, so the new account must have exactly one
  // compilation.
  expect(ownCompilations).toMatchObject([{ ...copiedFields, isShared: true, authorId: 'sample-librarian' }])
  expect(ownCompilations[0]).not.toHaveProperty('default')
})

test('a user can change their own compilations, but cannot make them default compilations', async () => {
  const compilation = { _id: 'compilation-mine', title: 'Mine', default: true }
  // The user is no administrator, so the server drops `default` and saves the rest.
  expect(await call('persistCompilation', userRunId, {}, { compilation })).not.toHaveProperty('default')
  const change = { compilationId: compilation._id, isDefault: true }
  expect(await call('changeDefaultCompilation', userRunId, {}, change)).toHaveProperty('message')
  expect(await call<CompilationDocument[]>('retrieveDefaultCompilations', '')).toHaveLength(1)

  const selection = { type: 'Section', title: 'One' }
  await call('appendSelection', userRunId, {}, { compilationId: compilation._id, selection })
  expect(await call('getCompilationById', userRunId, { id: compilation._id })).toMatchObject({
    selectionsCount: 1,
  })
  // The body is the bare id as a JSON string, not an object.
  await call('removeCompilation', userRunId, {}, compilation._id)
  expect(await call('getCompilationById', userRunId, { id: compilation._id })).toHaveProperty('message')
})
