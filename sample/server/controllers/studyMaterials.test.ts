import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { deleteAccount } from '../sessions/deleteAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

const colleague = 'sample-newcomer'
const bookId = 'the-tall-chair'

let server: StartedBackEnd
const runIds: Record<string, string> = {}

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  for (const id of [colleague, experiencedUserId]) {
    runIds[id] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

async function call(user: string, action: string, query: object, body?: object): Promise<unknown> {
  const address = `${server.origin}/server/rest/${action}?${new URLSearchParams({ ...query, RunId: runIds[user] ?? '' })}`
  const answer = await fetch(address, body && { method: 'POST', body: JSON.stringify(body) })
  return answer.json()
}

interface Content {
  details: object
  materials: Record<
    string,
    { id?: string; _id?: string; note?: string; name?: string; testQuestions?: object[] }[]
  >
}

const read = (user: string) =>
  call(user, 'contentProvider/init', { publicationId: bookId }) as Promise<Content>
const writeNotes = (user: string, ...comments: object[]) =>
  call(user, 'materials/update', {}, { bookId, materials: { comments } })

test('everybody reads, changes and deletes only what is his own', async () => {
  const { details, materials } = await read(experiencedUserId)
  expect(details).toEqual({})
  expect([materials.comments, materials.essayTask, materials.test].map((list) => list?.length)).toEqual([
    2, 1, 2,
  ])
  expect(materials.annotations).not.toHaveLength(0)
  expect(materials.test?.[0]).not.toHaveProperty('testQuestions')
  const getTest = (user: string) => call(user, 'manageTests/getTest', { id: 'sample-quiz' })
  expect(await getTest(experiencedUserId)).toMatchObject({
    testQuestions: [{ _id: 'sample-quiz-0' }, {}, {}],
  })

  expect(await getTest(colleague)).toEqual({})
  await call(colleague, 'manageTests/removeTests', {}, { id: 'sample-quiz' })
  await call(colleague, 'manageEssayTask/removeEssayTask', { id: 'sample-essay' })
  const taken = { _id: 'sample-deck', publicationId: bookId, testType: 'Flashcard', name: 'Taken' }
  await call(colleague, 'manageTests/persistTest', {}, taken)
  expect((await read(experiencedUserId)).materials.test).toEqual(materials.test)
  expect((await read(experiencedUserId)).materials.essayTask).toHaveLength(1)
})

test('a device that has not seen a note cannot remove it, nor bring a deleted one back', async () => {
  const note = { id: 'one', note: 'old', modifiedAt: 1 }
  await writeNotes(colleague, note, { id: 'two', modifiedAt: 1 })
  await writeNotes(colleague, { ...note, modifiedAt: 2, isDeleted: true })
  await writeNotes(colleague, note, { id: 'three', modifiedAt: 1 })
  const { comments } = (await read(colleague)).materials
  expect(comments?.map(({ id }) => id).sort()).toEqual(['one', 'three', 'two'])
  expect(comments?.find(({ id }) => id === 'one')).toHaveProperty('isDeleted', true)
})

test('a quiz or its deletion that comes late gives way to what was changed after it', async () => {
  const persist = (name: string, modifiedAt: number) =>
    call(colleague, 'manageTests/persistTest', {}, { _id: 'late', publicationId: bookId, name, modifiedAt })
  const remove = (modifiedAt: number) =>
    call(colleague, 'manageTests/removeTests', {}, { id: 'late', modifiedAt })
  const readName = async () =>
    (await read(colleague)).materials.test?.find(({ _id }) => _id === 'late')?.name ?? 'none'
  await persist('new', 3)
  await persist('old', 2)
  await remove(1)
  expect(await readName()).toBe('new')
  await remove(5)
  await persist('older', 4)
  expect(await readName()).toBe('none')
})

test('nobody fills the state of the server, by what he sends or by what he asks for', async () => {
  const before = JSON.stringify(server.services.state.studyMaterials)
  const address = `${server.origin}/server/rest/manageTests/persistTest?RunId=${runIds[colleague]}`
  const nested = '['.repeat(20_000) + ']'.repeat(20_000)
  const body = `{"_id":"deep","publicationId":"${bookId}","name":${nested}}`
  expect((await fetch(address, { method: 'POST', body })).status).toBe(400)
  for (const publicationId of ['no-book', 'nor-this']) {
    await call(colleague, 'contentProvider/init', { publicationId })
  }
  expect(JSON.stringify(server.services.state.studyMaterials)).toBe(before)

  const persist = (_id: string, comment: string) =>
    call(colleague, 'manageEssayTask/persistEssayTask', {}, { _id, publicationId: 'full', comment })
  const answers: unknown[] = []
  for (const id of ['a', 'b', 'c', 'd', 'e']) answers.push(await persist(id, 'x'.repeat(1_000_000)))
  expect(answers).toEqual([{}, {}, {}, {}, { message: expect.any(String) }])
  expect(await persist('a', 'shorter')).toEqual({})
  expect(await persist('e', 'x')).toEqual({})
})

test('the material goes with the account', async () => {
  await deleteAccount(findAccount(server.services.state, experiencedUserId)!, server.services)
  expect(server.services.state.studyMaterials.some(({ userId }) => userId === experiencedUserId)).toBe(false)
})
