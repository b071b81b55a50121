/*
 * Starts one server for all tests and calls the subscription actions over HTTP as the user "mole".
 * The account is added before its session is created, and the run id of that session goes into the
 * query of each `call`. The steps of the first test build on each other: later requests change the
 * settings that earlier ones saved.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { createGuest, createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
let runId: string

beforeAll(async () => {
  server = await startBackEndForTest()
  server.services.state.accounts.push(createGuest('mole'))
  runId = (await createSession(server.services, 'mole')).runId
}, 60_000)
afterAll(() => server.close())

/**
 * GET sends the fields in the query and PUT sends them as JSON, but the run id is in the query for
 * both. `data` comes last, so a test can replace the user id.
 */
async function call(method: 'GET' | 'PUT', action: string, data: object = {}): Promise<object> {
  const fields = { userId: 'mole', ...data }
  const query = new URLSearchParams({ RunId: runId, ...(method === 'GET' && fields) })
  const body = method === 'PUT' ? JSON.stringify(fields) : undefined
  return (await fetch(`${server.origin}/server/rest/subscribe/${action}?${query}`, { method, body })).json()
}

const updateSubscription = (updateRequest: object) => call('PUT', 'userSubscribe', { updateRequest })
const addRecipients = (...emails: string[]) =>
  updateSubscription({ teacherEmailsUpdatesActions: emails.map((email) => ({ email, action: 'add' })) })

test('users can choose who gets reports about their own reading, but not about the reading of others', async () => {
  expect(await addRecipients('rat@river.example', 'toad@hall.example')).toEqual({})
  // This address is already in the list, so "add" only changes its period from weekly to daily.
  const daily = { email: 'rat@river.example', action: 'add', reportType: 'daily' }
  const removed = { email: 'toad@hall.example', action: 'delete' }
  await updateSubscription({ teacherEmailsUpdatesActions: [daily, removed], selfNotify: true })
  // Reports to the user were switched on by the previous request, so their period changes. News
  // was never switched on, so its period is ignored and `newsSubscribe` stays empty.
  await updateSubscription({ selfNotifyReportType: 'daily', newsNotifyReportType: 'daily' })
  const expected = {
    teacherSubscribe: [{ email: 'rat@river.example', reportType: 'daily' }],
    selfSubscribe: [{ reportType: 'daily' }],
    newsSubscribe: [],
  }
  expect(await call('GET', 'userSubscribe')).toEqual(expected)

  expect(await addRecipients('no email address')).toHaveProperty('message')
  // One recipient is already stored, so five more make six, one above the limit.
  expect(
    await addRecipients('1@a.example', '2@a.example', '3@a.example', '4@a.example', '5@a.example'),
  ).toHaveProperty('message')
  expect(await call('PUT', 'userSubscribe', { userId: 'rat' })).toHaveProperty('message')
  expect(await call('GET', 'userSubscribe', { userId: 'rat' })).toHaveProperty('message')
  // The refused requests must have changed nothing.
  expect(await call('GET', 'userSubscribe')).toEqual(expected)
})

test('the returned URL for unsubscribing leads to the page with the email settings', async () => {
  const { url } = (await call('GET', 'unsubscribePageUrl')) as { url: string }
  expect(await (await fetch(url)).text()).toContain('choose which emails')
})
