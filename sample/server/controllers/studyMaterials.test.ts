/*
 * Checks how the server stores each user's notes, quizzes and essay tasks, through HTTP requests
 * to one back end that all tests share. Two users have sessions: the experienced one starts with
 * sample materials, and the other one makes the changes. What a test saves stays in the state for
 * the next ones, so they use different ids, and the account with the sample materials is deleted
 * only at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { deleteAccount } from '../sessions/deleteAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

const otherUser = 'sample-newcomer'
const bookId = 'the-tall-chair'

let server: StartedBackEnd
/** By user id. */
const runIds: Record<string, string> = {}

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  for (const id of [otherUser, experiencedUserId]) {
    runIds[id] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

/**
 * The reply is parsed as JSON whatever its status is, so a test that needs the status has to use
 * `fetch` itself.
 */
async function call(user: string, action: string, query: object, body?: object): Promise<unknown> {
  const url = `${server.origin}/server/rest/${action}?${new URLSearchParams({ ...query, RunId: runIds[user] ?? '' })}`
  const response = await fetch(url, body && { method: 'POST', body: JSON.stringify(body) })
  return response.json()
}

interface BookContent {
  details: object
  materials: Record<
    string,
    { id?: string; _id?: string; note?: string; name?: string; testQuestions?: object[] }[]
  >
}

const fetchContent = (user: string) =>
  call(user, 'contentProvider/init', { publicationId: bookId }) as Promise<BookContent>
/**
 * Sends just the given notes, like a device that knows no others.
 */
const saveNotes = (user: string, ...comments: object[]) =>
  call(user, 'materials/update', {}, { bookId, materials: { comments } })

test('users can read, change and delete only their own study materials', async () => {
  const { details, materials } = await fetchContent(experiencedUserId)
  expect(details).toEqual({})
  expect([materials.comments, materials.essayTask, materials.test].map((list) => list?.length)).toEqual([
    2, 1, 2,
  ])
  expect(materials.annotations).not.toHaveLength(0)
  // The list of a book's quizzes leaves out their questions. `getTest` delivers them for a single
  // quiz.
  expect(materials.test?.[0]).not.toHaveProperty('testQuestions')
  const getTest = (user: string) => call(user, 'manageTests/getTest', { id: 'sample-quiz' })
  expect(await getTest(experiencedUserId)).toMatchObject({
    testQuestions: [{ _id: 'sample-quiz-0' }, {}, {}],
  })

  // The other user now reads, removes and overwrites materials by the ids of their owner. The
  // replies to the changes are not checked. What counts is that the owner's lists afterwards are
  // the same as before.
  expect(await getTest(otherUser)).toEqual({})
  await call(otherUser, 'manageTests/removeTests', {}, { id: 'sample-quiz' })
  await call(otherUser, 'manageEssayTask/removeEssayTask', { id: 'sample-essay' })
  const replacement = { _id: 'sample-deck', publicationId: bookId, testType: 'Flashcard', name: 'Replaced' }
  await call(otherUser, 'manageTests/persistTest', {}, replacement)
  expect((await fetchContent(experiencedUserId)).materials.test).toEqual(materials.test)
  expect((await fetchContent(experiencedUserId)).materials.essayTask).toHaveLength(1)
})

test('saving notes neither deletes notes that the device does not have, nor restores deleted notes', async () => {
  const note = { id: 'one', note: 'old', modifiedAt: 1 }
  await saveNotes(otherUser, note, { id: 'two', modifiedAt: 1 })
  await saveNotes(otherUser, { ...note, modifiedAt: 2, isDeleted: true })
  // Sends note "one" again with the time 1, as a device would that missed its deletion at time 2.
  // The deletion wins, and the note stays in the list, marked with `isDeleted`. Note "two" is
  // missing from this request and the previous one, but is kept.
  await saveNotes(otherUser, note, { id: 'three', modifiedAt: 1 })
  const { comments } = (await fetchContent(otherUser)).materials
  expect(comments?.map(({ id }) => id).sort()).toEqual(['one', 'three', 'two'])
  expect(comments?.find(({ id }) => id === 'one')).toHaveProperty('isDeleted', true)
})

test('an older version or deletion of a quiz does not replace a newer change', async () => {
  const save = (name: string, modifiedAt: number) =>
    call(otherUser, 'manageTests/persistTest', {}, { _id: 'late', publicationId: bookId, name, modifiedAt })
  const remove = (modifiedAt: number) =>
    call(otherUser, 'manageTests/removeTests', {}, { id: 'late', modifiedAt })
  const readName = async () =>
    (await fetchContent(otherUser)).materials.test?.find(({ _id }) => _id === 'late')?.name ?? 'none'
  // The save with time 2 and the removal with time 1 are both older than the save with time 3, so
  // "new" remains. The removal with time 5 then wins, and the save with time 4 must not bring the
  // quiz back. For this, the server has to remember when a quiz was deleted.
  await save('new', 3)
  await save('old', 2)
  await remove(1)
  expect(await readName()).toBe('new')
  await remove(5)
  await save('older', 4)
  expect(await readName()).toBe('none')
})

test('opening unknown books or sending deeply nested data does not change the stored state', async () => {
  const before = JSON.stringify(server.services.state.studyMaterials)
  const url = `${server.origin}/server/rest/manageTests/persistTest?RunId=${runIds[otherUser]}`
  // The JSON is put together as text: 20,000 arrays inside each other, which are valid JSON but
  // must be refused with the status 400.
  const nested = '['.repeat(20_000) + ']'.repeat(20_000)
  const body = `{"_id":"deep","publicationId":"${bookId}","name":${nested}}`
  expect((await fetch(url, { method: 'POST', body })).status).toBe(400)
  for (const publicationId of ['no-book', 'nor-this']) {
    await call(otherUser, 'contentProvider/init', { publicationId })
  }
  expect(JSON.stringify(server.services.state.studyMaterials)).toBe(before)
})

test('the size of a user’s study materials is limited, but existing ones can still be shortened', async () => {
  const save = (_id: string, comment: string) =>
    call(otherUser, 'manageEssayTask/persistEssayTask', {}, { _id, publicationId: 'full', comment })
  const responses: unknown[] = []
  for (const id of ['a', 'b', 'c', 'd', 'e']) responses.push(await save(id, 'x'.repeat(1_000_000)))
  // Four comments of 1,000,000 characters fit, and the fifth exceeds the limit. The saves run one
  // after the other, so it is certain which one is refused.
  expect(responses).toEqual([{}, {}, {}, {}, { message: expect.any(String) }])
  // Shortening "a" frees almost a million characters, and a small "e" is accepted afterwards.
  expect(await save('a', 'shorter')).toEqual({})
  expect(await save('e', 'x')).toEqual({})
})

test('deleting an account deletes its study materials', async () => {
  await deleteAccount(findAccount(server.services.state, experiencedUserId)!, server.services)
  expect(server.services.state.studyMaterials.some(({ userId }) => userId === experiencedUserId)).toBe(false)
})
