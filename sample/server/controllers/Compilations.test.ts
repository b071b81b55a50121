import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CompilationDocument, CompilationItemDocument } from '@/data/documents/UserDocuments'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { createProviderToken } from '../sessions/createProviderToken'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
let reader: string
let guest: string

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  reader = (await createSession(server.services, experiencedUserId)).runId
  guest = (await createSession(server.services)).runId
}, 60_000)
afterAll(() => server.close())

async function call<T>(
  action: string,
  RunId: string,
  query = {},
  body?: unknown,
): Promise<T & { message?: string }> {
  const address = `${server.origin}/server/rest/compilations/${action}?${new URLSearchParams({ ...query, RunId })}`
  const answer = await fetch(
    address,
    body === undefined ? {} : { method: 'POST', body: JSON.stringify(body) },
  )
  expect(answer.status).toBe(200)
  return (await answer.json()) as T & { message?: string }
}

test('everybody reads the compilations that administrators show, and nobody else’s', async () => {
  const shown = await call<CompilationDocument[]>('retrieveDefaultCompilations', '')
  expect(shown.map(({ title }) => title)).toEqual(['Bread at night'])
  const [{ _id: id = '', items = [] } = {}] = shown
  expect(await call('getCompilationById', guest, { id })).toMatchObject({ title: 'Bread at night' })
  const selectionsIds = JSON.stringify([...items, 'compitem-harbour-1'])
  const read = await call<CompilationItemDocument[]>('getSelectionsByIds', guest, { selectionsIds })
  expect(read.map(({ _id }) => _id)).toEqual(items)
  expect(await call('getCompilationById', guest, { id: 'compilation-harbour' })).toHaveProperty('message')
})

test('a new account has what administrators show to everybody as taken over from them', async () => {
  const access_token = createProviderToken(server.services.state, 'newcomer')
  const body = JSON.stringify({ access_token })
  const answer = await fetch(`${server.origin}/server/rest/session/oauth`, { method: 'POST', body })
  const { runId } = (await answer.json()) as { runId: string }
  const [shown] = await call<CompilationDocument[]>('retrieveDefaultCompilations', '')
  const own = await call<CompilationDocument[]>('getAllCompilations', runId)
  const { _id, title, slug, wordsCount, selectionsCount } = shown ?? {}
  const same = { _id, title, slug, wordsCount, selectionsCount }
  expect(own).toMatchObject([{ ...same, isShared: true, authorId: 'sample-librarian' }])
  expect(own[0]).not.toHaveProperty('default')
})

test('a reader changes his own compilations, and shows them to nobody', async () => {
  const compilation = { _id: 'compilation-mine', title: 'Mine', default: true }
  expect(await call('persistCompilation', reader, {}, { compilation })).not.toHaveProperty('default')
  const change = { compilationId: compilation._id, isDefault: true }
  expect(await call('changeDefaultCompilation', reader, {}, change)).toHaveProperty('message')
  expect(await call<CompilationDocument[]>('retrieveDefaultCompilations', '')).toHaveLength(1)

  const selection = { type: 'Section', title: 'One' }
  await call('appendSelection', reader, {}, { compilationId: compilation._id, selection })
  expect(await call('getCompilationById', reader, { id: compilation._id })).toMatchObject({
    selectionsCount: 1,
  })
  await call('removeCompilation', reader, {}, compilation._id)
  expect(await call('getCompilationById', reader, { id: compilation._id })).toHaveProperty('message')
})
