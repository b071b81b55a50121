import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
const runIds: Record<string, string> = {}
const librarian = 'sample-librarian'
const newcomer = 'sample-newcomer'

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  for (const id of [experiencedUserId, newcomer, 'sample-editor', librarian]) {
    runIds[id] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

async function call(user: string, request: string, data: object = {}): Promise<Record<string, unknown>> {
  const [method = '', path = ''] = request.split(' ')
  const query = new URLSearchParams({ RunId: runIds[user] ?? '', ...(method === 'GET' && data) })
  const body = method === 'POST' ? JSON.stringify(data) : undefined
  const answer = await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })
  return (await answer.json()) as Record<string, unknown>
}

const persist = (user: string, profile: object, profilePersistingInfo: object = {}) =>
  call(user, 'POST user/persistuserprofile', { profile, profilePersistingInfo })
const asReader = () => findAccount(server.services.state, newcomer)

test.each([
  ['GET user/searchWithFilters', {}],
  ['GET user/collectUsersStatistics', {}],
  ['GET user/email', { email: 'reader@lanternbook.example' }],
  ['GET user/profile', { id: newcomer }],
  ['POST user/persistuserprofile', { profile: { id: newcomer, name: 'Mole', adminRole: true } }],
  ['POST user/persistuserprofile', { profile: {}, profilePersistingInfo: { newUser: true } }],
])('%s tells administrators alone of others, and never the way to their documents', async (request, data) => {
  const before = JSON.stringify(server.services.state)
  for (const user of ['nobody', experiencedUserId, 'sample-editor']) {
    expect(await call(user, request, { ...data, adminRole: true })).toHaveProperty('message')
  }
  expect(JSON.stringify(server.services.state)).toBe(before)
  if (request.startsWith('GET'))
    expect(JSON.stringify(await call(librarian, request, data))).not.toMatch(/sync|"pass/)
})

test('rights are given to others, and never to oneself', async () => {
  const rights = { editorRole: true, adminRole: false }
  expect(await persist(librarian, { id: newcomer, name: 'Tobias Quince', ...rights })).toEqual({
    status: 'OK',
  })
  expect(asReader()).toMatchObject({ ...rights, email: 'newcomer@lanternbook.example' })
  await persist(newcomer, { id: newcomer, name: 'Tobias', adminRole: true })
  expect(asReader()).toMatchObject({ name: 'Tobias', adminRole: false })
})

test('a new user gets a mail with the way to a password, and so does whoever has lost his', async () => {
  const { state, sentEmails } = server.services
  const info = { newUser: true, passwordPersistingModeEnum: 'GenerateAutomatically' }
  const profile = { name: 'Ada Vole', email: 'ada@garden.example', studentRole: true }
  expect(await persist(librarian, profile, info)).toEqual({ status: 'OK' })
  expect(sentEmails.splice(0)).toMatchObject([{ to: 'ada@garden.example', taskType: 'ResetPassword' }])
  expect(await persist(librarian, { ...profile, email: 'Ada@garden.example' }, info)).toEqual({
    emailAlredyIsUsed: true,
  })
  const { users } = await call(librarian, 'GET user/searchWithFilters', { filterText: 'ada' })
  expect(users).toMatchObject([{ name: 'Ada Vole', studentRole: true, activeSessionsAmount: 0 }])

  const reset = { passwordPersistingModeEnum: 'GenerateAutomatically' }
  await persist(librarian, { id: newcomer, name: 'Tobias Quince' }, reset)
  expect(sentEmails.splice(0)).toMatchObject([{ to: 'newcomer@lanternbook.example' }])
  expect(state.sessions.some(({ userId }) => userId === newcomer)).toBe(false)
})

test.each([
  { who: 'himself', owner: librarian, heir: newcomer },
  { who: 'another reader', owner: experiencedUserId, heir: experiencedUserId },
])('a picture that an administrator has from $who goes to $heir', async ({ owner, heir }) => {
  const upload = { fileHash: `of-${owner}`, userId: owner, type: 'image/png' }
  server.services.state.uploads.push(upload)
  await persist(librarian, { id: newcomer, name: 'Tobias', photo: { fileHash: upload.fileHash } })
  expect(asReader()?.photo).toEqual({ fileHash: upload.fileHash })
  expect(upload.userId).toBe(heir)
})
