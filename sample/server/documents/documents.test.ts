import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import leveldown from 'leveldown'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let folder: string
let server: StartedBackEnd
let a: SyncCredentials
let b: SyncCredentials

const grantOf = async (id: string): Promise<SyncCredentials> =>
  (await createSession(server.services, id)).user.sync

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'sample-state-'))
  server = await startBackEndForTest(folder)
  a = await grantOf('a')
  b = await grantOf('b')
}, 60_000)
afterAll(async () => {
  await server.close()
  await rm(folder, { recursive: true })
})

async function send(
  method: string,
  path: string,
  { user, pass }: Partial<SyncCredentials>,
  body?: object | string,
  type = 'application/json',
): Promise<Response> {
  return fetch(`${server.origin}/server/db${path}`, {
    method,
    headers: {
      'Content-Type': type,
      ...(user && { Authorization: `Basic ${btoa(`${user}:${pass}`)}` }),
    },
    body: typeof body === 'object' ? JSON.stringify(body) : body,
  })
}

test('documents and sessions outlast a restart', async () => {
  const path = `/${a.prefix}user_${a.user}_rw/note`
  expect((await send('PUT', path, a, { text: 'Fox' })).status).toBe(201)

  await server.close()
  server = await startBackEndForTest(folder)

  expect(await (await send('GET', path, a)).json()).toMatchObject({ text: 'Fox' })
  expect(await grantOf('a')).toEqual(a)
  expect(server.services.state.sessions).toHaveLength(3)
})

test.each([
  ['the address itself', 'GET', () => '', () => ({}), 200],
  ['own documents', 'GET', () => `/sample-user_${a.user}/_all_docs`, () => a, 200],
  ['shared documents', 'GET', () => '/sample-public/_all_docs', () => a, 200],
  ['without credentials', 'GET', () => '/sample-public', () => ({}), 401],
  ['with a wrong password', 'GET', () => '/sample-public', () => ({ ...a, pass: b.pass }), 401],
  ['documents of another user', 'GET', () => `/sample-user_${a.user}_rw/_all_docs`, () => b, 403],
  ['a new database', 'PUT', () => '/sample-user_c', () => a, 403],
  ['removing the own database', 'DELETE', () => `/sample-user_${a.user}_rw`, () => a, 403],
  ['writing shared documents', 'PUT', () => '/sample-query/x', () => a, 403],
  [
    'an own function in the server',
    'GET',
    () => `/sample-user_${a.user}_rw/%5Fdesign/x/_view/y`,
    () => a,
    403,
  ],
  ['the list of databases', 'GET', () => '/_all_dbs', () => a, 403],
])('the document server and %s', async (_, method, path, who, status) => {
  const body = method === 'PUT' ? {} : undefined
  expect((await send(method, path(), who(), body)).status).toBe(status)
})

test.each([
  ['by itself', 'POST', '', { _id: '_design/x' }],
  ['in bulk', 'POST', '/_bulk_docs', { docs: [{ _id: '_design/x' }] }],
  ['replicated', 'POST', '/_bulk_docs', { docs: [{ _id: '_design/x', _rev: '1-a' }], new_edits: false }],
  ['under another address', 'PUT', '/harmless', { _id: '_design/x' }],
  ['as a filter', 'GET', '/_changes?filter=x/y', undefined],
  ['as a filter in another spelling', 'GET', '/_changes?[filter]=x/y', undefined],
  ['for one request', 'POST', '/_temp_view', { map: 'function () {}' }],
])('no function of a user reaches the server %s', async (_, method, path, body) => {
  const database = `/${a.prefix}user_${a.user}_rw`
  expect((await send(method, database + path, a, body)).status).toBe(403)
  expect((await send('GET', `${database}/_changes?since=0`, a)).status).toBe(200)
})

test.each([
  ['revisions that are no list', { _revisions: { start: 1, ids: 5 } }],
  ['no revisions', { _revisions: { start: 1, ids: [] } }],
  ['revisions without a number', { _revisions: { ids: ['a'] } }],
  ['more revisions than anybody has', { _revisions: { start: 20_000, ids: Array(20_000).fill('a') } }],
  ['a revision that none can follow', { _rev: `${2 ** 53 - 1}-a` }],
  ['a tree of revisions', { _rev_tree: [{ pos: 1, ids: ['b', {}, []] }] }],
  ['a file without bytes', { _attachments: { cover: { data: 5 } } }],
])('a document with %s is refused, and the server goes on', async (_, fields) => {
  const database = `/${a.prefix}user_${a.user}_rw`
  const docs = [{ _id: 'broken', _rev: '1-a', ...fields }]
  expect((await send('POST', `${database}/_bulk_docs`, a, { docs, new_edits: false })).status).toBe(400)
  expect((await send('GET', `${database}/_changes?since=0`, a)).status).toBe(200)
})

const deep = `{ "deep": ${'['.repeat(100_000)}${']'.repeat(100_000)} }`

test.each([
  ['lists in each other without end', 400, 'PUT', '/_local/deep', deep],
  ['the same among revisions', 400, 'POST', '/_revs_diff', deep],
  ['revisions that are no list', 400, 'POST', '/_revs_diff', { known: 5 }],
  ['a damaged form', 400, 'PUT', '/known', '--b', 'multipart/related; boundary=b'],
  ['too many versions at once', 400, 'POST', '/_bulk_docs', { docs: Array(1000).fill({ _id: 'known' }) }],
  ['what came after an unknown revision', 404, 'GET', '/known?rev=9-a&latest=true', undefined],
])('the server goes on after %s', async (_, status, method, path, body, type?: string) => {
  const database = `/${a.prefix}user_${a.user}_rw`
  await send('PUT', `${database}/known`, a, {})
  expect((await send(method, database + path, a, body, type)).status).toBe(status)
  expect((await send('GET', `${database}/_changes?since=0`, a)).status).toBe(200)
})

test('documents that rest are closed, and open again for who asks and for who listens', async () => {
  const name = `${a.prefix}user_${a.user}_rw`
  const heard = send('GET', `/${name}/_changes?feed=longpoll&since=now`, a).then((answer) => answer.text())
  for (let guest = 0; guest < 12; guest += 1) await grantOf(`guest-${guest}`)
  const files = leveldown(join(folder, 'documents', name))
  await expect.poll(() => new Promise((done) => files.open({}, done))).toBeFalsy()
  // While somebody else holds them they do not open, which ends nothing.
  expect((await send('GET', `/${name}/note`, a)).ok).toBe(false)
  await new Promise((done) => files.close(done))

  expect((await send('PUT', `/${name}/woken`, a, {})).status).toBe(201)
  expect(await heard).toContain('woken')
  expect((await send('GET', `/${name}/note`, a)).status).toBe(200)
})

test('a course is listed and open to those who take part', async () => {
  const { documents } = server.services
  await documents.getDatabase('query').put({
    _id: 'course-7',
    type: 'StudyClass',
    classId: '7',
    teachers: {},
    students: { [a.user]: {} },
  } as object)
  await documents.getDatabase('course_7').info()

  const view = await send('GET', `/sample-query/_design/schema/_view/courseByUser?key="${a.user}"`, a)
  expect(((await view.json()) as { rows: unknown[] }).rows).toHaveLength(1)
  expect((await send('GET', '/course_7/_all_docs', a)).status).toBe(200)
  expect((await send('GET', '/course_7/_all_docs', b)).status).toBe(403)
  expect((await send('PUT', '/course_7/x', a, {})).status).toBe(403)
})
