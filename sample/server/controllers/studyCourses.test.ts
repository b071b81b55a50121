/*
 * Checks who may see and change syllabuses and study classes, through HTTP requests to one back
 * end that runs for the whole file. The setup creates the accounts and a session for each user,
 * `call` sends requests under these sessions, and some steps read or change the server's state
 * directly. The state is not reset between tests: the syllabus saved by the first test is updated
 * in the second and deleted with its author in the third.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { deleteAccount } from '../sessions/deleteAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

const editor = 'sample-editor'
const otherEditor = 'sample-newcomer'
const administrator = 'sample-librarian'

let server: StartedBackEnd
/** By user id. */
const runIds: Record<string, string> = {}

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  // Must follow `addSampleAccounts`: without the account, `Object.assign` would get undefined and
  // throw.
  Object.assign(findAccount(server.services.state, otherEditor)!, { editorRole: true })
  for (const id of [editor, otherEditor, experiencedUserId, administrator]) {
    runIds[id] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

/**
 * Sends a POST if there is a body, otherwise a GET. The HTTP status is not checked, so the tests
 * recognise a refused request by the `message` in its reply.
 */
async function call(user: string, action: string, query: object, body?: object): Promise<unknown> {
  const url = `${server.origin}/server/rest/${action}?${new URLSearchParams({ ...query, RunId: runIds[user] ?? '' })}`
  const response = await fetch(url, body && { method: 'POST', body: JSON.stringify(body) })
  return response.json()
}
/** Saves the syllabus "harbours". The first three tests share it, so their order matters. */
const saveSyllabus = (user: string, changes: object = {}) => {
  const studyCourse = { id: 'harbours', name: 'Harbours', modifiedAt: 5, items: [], ...changes }
  return call(user, 'studyCourses/persist', {}, { studyCourse })
}
const fetchSyllabus = (user: string) => call(user, 'studyCourses/studyCourse', { id: 'harbours' })

test('before a syllabus is published, only its author and administrators can see and change it', async () => {
  expect(await saveSyllabus(experiencedUserId)).toHaveProperty('message')
  // The request names another owner and the status 1. The read below still shows `editor` and 0,
  // so neither value is taken from the client.
  expect(await saveSyllabus(editor, { userId: otherEditor, publicationStatus: 1 })).toEqual({
    id: 'harbours',
    modifiedAt: 5,
  })
  expect(await saveSyllabus(otherEditor, { name: 'Mine', modifiedAt: 9 })).toHaveProperty('message')
  expect(await fetchSyllabus(otherEditor)).toEqual({})
  expect(await fetchSyllabus(experiencedUserId)).toHaveProperty('message')
  const syllabus = { name: 'Harbours', userId: editor, author: 'Rufus Penhale', publicationStatus: 0 }
  expect(await fetchSyllabus(editor)).toMatchObject(syllabus)

  const listMaterials = (user: string) => call(user, 'publications/studyMaterials', {})
  expect(await listMaterials(experiencedUserId)).toEqual({ rows: [] })
  expect(await listMaterials(administrator)).toMatchObject({ rows: [syllabus] })
  // Changed in the state itself, because the status sent with the save above was not adopted.
  // Index 0 is enough, as "harbours" is the only syllabus.
  server.services.state.studyCourses[0]!.publicationStatus = 1
  expect(await listMaterials(experiencedUserId)).toMatchObject({ rows: [{ name: 'Harbours' }] })
})

test('an older version of a syllabus does not replace a newer one', async () => {
  await saveSyllabus(administrator, { name: 'Bays', modifiedAt: 7 })
  // The stored version has the time 7, so this save with 6 is dropped without an error, and the
  // reply contains the time of the version that was kept.
  expect(await saveSyllabus(editor, { name: 'Late', modifiedAt: 6 })).toEqual({
    id: 'harbours',
    modifiedAt: 7,
  })
  expect(await fetchSyllabus(editor)).toMatchObject({ name: 'Bays', userId: editor })
})

test('deleting an account deletes its syllabuses', async () => {
  await deleteAccount(findAccount(server.services.state, editor)!, server.services)
  expect(server.services.state.studyCourses).toEqual([])
})

test('a study class is stored in the documents of the user who creates it', async () => {
  const studyClass = { classId: 'c1', publicationId: 'b1', publicationType: 'Book', name: 'Loft' }
  const fetchClassInfo = (user: string) => call(user, 'studyclass/info', { classId: 'c1' })
  // Uses `otherEditor`, because the previous test has deleted the account of `editor`.
  await call(otherEditor, 'studyclass/persist', {}, { studyClass, type: 'createByClassId' })
  expect(await fetchClassInfo(otherEditor)).toMatchObject({ ...studyClass, status: 'Active' })
  expect(await fetchClassInfo(experiencedUserId)).toEqual({})
  await call(otherEditor, 'studyclass/cancelstudyclass', {}, { classId: 'c1', comment: '' })
  expect(await call(otherEditor, 'studyclass/searchstudyclasses', {})).toEqual([])
  expect(await call('without a session', 'studyclass/info', { classId: 'c1' })).toHaveProperty('message')
})
