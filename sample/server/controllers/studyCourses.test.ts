import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { deleteAccount } from '../sessions/deleteAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

const composer = 'sample-editor'
const colleague = 'sample-newcomer'

let server: StartedBackEnd
const runIds: Record<string, string> = {}

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  Object.assign(findAccount(server.services.state, colleague)!, { editorRole: true })
  for (const id of [composer, colleague, experiencedUserId, 'sample-librarian']) {
    runIds[id] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

async function call(user: string, action: string, query: object, body?: object): Promise<unknown> {
  const address = `${server.origin}/server/rest/${action}?${new URLSearchParams({ ...query, RunId: runIds[user] ?? '' })}`
  const answer = await fetch(address, body && { method: 'POST', body: JSON.stringify(body) })
  return answer.json()
}
const persist = (user: string, changes: object = {}) => {
  const studyCourse = { id: 'harbours', name: 'Harbours', modifiedAt: 5, items: [], ...changes }
  return call(user, 'studyCourses/persist', {}, { studyCourse })
}
const read = (user: string) => call(user, 'studyCourses/studyCourse', { id: 'harbours' })

test('a study course is its author’s, until it is published', async () => {
  expect(await persist(experiencedUserId)).toHaveProperty('message')
  expect(await persist(composer, { userId: colleague, publicationStatus: 1 })).toEqual({
    id: 'harbours',
    modifiedAt: 5,
  })
  expect(await persist(colleague, { name: 'Mine', modifiedAt: 9 })).toHaveProperty('message')
  expect(await read(colleague)).toEqual({})
  expect(await read(experiencedUserId)).toHaveProperty('message')
  const course = { name: 'Harbours', userId: composer, author: 'Rufus Penhale', publicationStatus: 0 }
  expect(await read(composer)).toMatchObject(course)

  const list = (user: string) => call(user, 'publications/studyMaterials', {})
  expect(await list(experiencedUserId)).toEqual({ rows: [] })
  expect(await list('sample-librarian')).toMatchObject({ rows: [course] })
  server.services.state.studyCourses[0]!.publicationStatus = 1
  expect(await list(experiencedUserId)).toMatchObject({ rows: [{ name: 'Harbours' }] })
})

test('an older state does not replace a newer one, and the course goes with the account', async () => {
  await persist('sample-librarian', { name: 'Bays', modifiedAt: 7 })
  expect(await persist(composer, { name: 'Late', modifiedAt: 6 })).toEqual({ id: 'harbours', modifiedAt: 7 })
  expect(await read(composer)).toMatchObject({ name: 'Bays', userId: composer })
  await deleteAccount(findAccount(server.services.state, composer)!, server.services)
  expect(server.services.state.studyCourses).toEqual([])
})

test('a class is written into the documents of whoever asks', async () => {
  const studyClass = { classId: 'c1', publicationId: 'b1', publicationType: 'Book', name: 'Loft' }
  const info = (user: string) => call(user, 'studyclass/info', { classId: 'c1' })
  await call(colleague, 'studyclass/persist', {}, { studyClass, type: 'createByClassId' })
  expect(await info(colleague)).toMatchObject({ ...studyClass, status: 'Active' })
  expect(await info(experiencedUserId)).toEqual({})
  await call(colleague, 'studyclass/cancelstudyclass', {}, { classId: 'c1', comment: '' })
  expect(await call(colleague, 'studyclass/searchstudyclasses', {})).toEqual([])
  expect(await call('nobody', 'studyclass/info', { classId: 'c1' })).toHaveProperty('message')
})
