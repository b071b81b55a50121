/*
 * Tests the user management requests over HTTP against one back end that is started once and
 * shared by all tests here. Before the first test, sample accounts are added and four of them get
 * a session, whose run id `call` sends along to say who is asking. The tests check the responses
 * as well as the state and the sent emails held in `server.services`. Changes stay in place from
 * one test to the next, so a new test has to reckon with the names, roles and sessions that
 * earlier ones leave behind.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { findAccount } from '../sessions/findAccount'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
/** By user id. */
const runIds: Record<string, string> = {}
const administrator = 'sample-librarian'
const newcomer = 'sample-newcomer'

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  for (const id of [experiencedUserId, newcomer, 'sample-editor', administrator]) {
    runIds[id] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

async function call(user: string, request: string, data: object = {}): Promise<Record<string, unknown>> {
  const [method = '', path = ''] = request.split(' ')
  // Spreading `false` adds nothing, so a POST has only the run id in its query. A user without an
  // entry in `runIds`, such as 'without a session', sends an empty one.
  const query = new URLSearchParams({ RunId: runIds[user] ?? '', ...(method === 'GET' && data) })
  const body = method === 'POST' ? JSON.stringify(data) : undefined
  const response = await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })
  return (await response.json()) as Record<string, unknown>
}

const saveProfile = (user: string, profile: object, profilePersistingInfo: object = {}) =>
  call(user, 'POST user/persistuserprofile', { profile, profilePersistingInfo })
/**
 * Looks the account up again on each call, so that a check after a request sees the current
 * account.
 */
const findNewcomer = () => findAccount(server.services.state, newcomer)

test.each([
  ['GET user/searchWithFilters', {}],
  ['GET user/collectUsersStatistics', {}],
  ['GET user/email', { email: 'reader@lanternbook.example' }],
  ['GET user/profile', { id: newcomer }],
  ['POST user/persistuserprofile', { profile: { id: newcomer, name: 'Mole', adminRole: true } }],
  ['POST user/persistuserprofile', { profile: {}, profilePersistingInfo: { newUser: true } }],
])(
  'only administrators can send %s, and the response contains no passwords of the document server',
  async (request, data) => {
    // The state is compared as text, because a reference to the live object would change along
    // with it.
    const before = JSON.stringify(server.services.state)
    for (const user of ['without a session', experiencedUserId, 'sample-editor']) {
      // The added `adminRole` checks that a role claimed in the request itself gives no rights.
      expect(await call(user, request, { ...data, adminRole: true })).toHaveProperty('message')
    }
    expect(JSON.stringify(server.services.state)).toBe(before)
    // Only the GET requests are repeated as administrator. The POST requests would change the
    // newcomer, whom later tests use.
    if (request.startsWith('GET'))
      expect(JSON.stringify(await call(administrator, request, data))).not.toMatch(/sync|"pass/)
  },
)

test('administrators can change the roles of others, but users cannot change their own', async () => {
  const roles = { editorRole: true, adminRole: false }
  expect(await saveProfile(administrator, { id: newcomer, name: 'Tobias Quince', ...roles })).toEqual({
    status: 'OK',
  })
  // The email was not part of the saved profile, so this also checks that omitted fields keep
  // their values.
  expect(findNewcomer()).toMatchObject({ ...roles, email: 'newcomer@lanternbook.example' })
  // This request is not refused as a whole: the new name is saved, and only the role is ignored.
  await saveProfile(newcomer, { id: newcomer, name: 'Tobias', adminRole: true })
  expect(findNewcomer()).toMatchObject({ name: 'Tobias', adminRole: false })
})

test('new users and users whose password was reset get an email with a link for choosing a password', async () => {
  const { state, sentEmails } = server.services
  const info = { newUser: true, passwordPersistingModeEnum: 'GenerateAutomatically' }
  const profile = { name: 'Ada Vole', email: 'ada@garden.example', studentRole: true }
  expect(await saveProfile(administrator, profile, info)).toEqual({ status: 'OK' })
  // Emptying the list with `splice` lets the next check see only emails sent after this one.
  expect(sentEmails.splice(0)).toMatchObject([{ to: 'ada@garden.example', taskType: 'ResetPassword' }])
  // The address differs only in its capital letter, and still counts as already used.
  expect(await saveProfile(administrator, { ...profile, email: 'Ada@garden.example' }, info)).toEqual({
    emailAlredyIsUsed: true,
  })
  const { users } = await call(administrator, 'GET user/searchWithFilters', { filterText: 'ada' })
  expect(users).toMatchObject([{ name: 'Ada Vole', studentRole: true, activeSessionsAmount: 0 }])

  const reset = { passwordPersistingModeEnum: 'GenerateAutomatically' }
  // Without `newUser`, the same mode resets the password of an existing account.
  await saveProfile(administrator, { id: newcomer, name: 'Tobias Quince' }, reset)
  expect(sentEmails.splice(0)).toMatchObject([{ to: 'newcomer@lanternbook.example' }])
  // The newcomer got a session in `beforeAll`, so this shows that the reset ended it. Later calls
  // as newcomer would need a new session.
  expect(state.sessions.some(({ userId }) => userId === newcomer)).toBe(false)
})

test.each([
  ['the administrator has uploaded, it then belongs to the user', administrator, newcomer],
  ['another person has uploaded, it still belongs to that person', experiencedUserId, experiencedUserId],
])('if an administrator gives a user a profile photo that %s', async (_title, owner, newOwner) => {
  const upload = { fileHash: `photo-of-${owner}`, userId: owner, type: 'image/png' }
  server.services.state.uploads.push(upload)
  await saveProfile(administrator, { id: newcomer, name: 'Tobias', photo: { fileHash: upload.fileHash } })
  expect(findNewcomer()?.photo).toEqual({ fileHash: upload.fileHash })
  // The object in the state is the one created above, so a change of owner by the server is
  // visible here.
  expect(upload.userId).toBe(newOwner)
})
