/*
 * Starts the back end on a temporary folder and sends HTTP requests to its document server, to
 * check who may read or write what, and that bad input gets an error status while the process goes
 * on. The tests share one server, two signed-in users and the stored documents, so their order
 * matters: the first test replaces `server` after a restart and leaves a note that the test of
 * idle databases reads.
 */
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
let ann: SyncCredentials
let ben: SyncCredentials

/**
 * Each call adds a session, which is why the restart test counts three: Ann and Ben before it,
 * then Ann again.
 */
const signIn = async (id: string): Promise<SyncCredentials> =>
  (await createSession(server.services, id)).user.sync

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'sample-state-'))
  server = await startBackEndForTest(folder)
  ann = await signIn('ann')
  ben = await signIn('ben')
}, 60_000)
afterAll(async () => {
  await server.close()
  await rm(folder, { recursive: true })
})

/**
 * Strings are sent unchanged, so that tests can send broken or multipart bodies, while objects
 * become JSON. Without a user name, the request has no `Authorization` header at all.
 */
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

const getPath = ({ prefix, user }: SyncCredentials): string => `/${prefix}user_${user}_rw`

/** Checks that the last request has neither ended the process nor damaged the database. */
async function expectServerToWork(): Promise<void> {
  expect((await send('GET', `${getPath(ann)}/_changes?since=0`, ann)).status).toBe(200)
}

// A later test reads the note of this one.
test('documents and sessions are kept when the server restarts', async () => {
  const path = `${getPath(ann)}/note`
  expect((await send('PUT', path, ann, { text: 'Fox' })).status).toBe(201)

  await server.close()
  server = await startBackEndForTest(folder)

  expect(await (await send('GET', path, ann)).json()).toMatchObject({ text: 'Fox' })
  // Name and password are calculated from the secret in the state, so equal values show that the
  // secret has survived the restart.
  expect(await signIn('ann')).toEqual(ann)
  expect(server.services.state.sessions).toHaveLength(3)
})

// Paths and users are functions, because this table is built before `beforeAll` has set `ann` and
// `ben`. The umlaut keeps the password at 64 characters, but `btoa` turns it into one byte that is
// invalid UTF-8. The server decodes this to a replacement character of three bytes, so it has 66
// bytes to compare with 64, for which `timingSafeEqual` alone would throw.
test.each([
  ['reading the root URL without credentials', 200, 'GET', () => '', () => ({})],
  ["reading the user's own documents", 200, 'GET', () => `/sample-user_${ann.user}/_all_docs`, () => ann],
  ['reading shared documents', 200, 'GET', () => '/sample-public/_all_docs', () => ann],
  ['reading shared documents without credentials', 401, 'GET', () => '/sample-public', () => ({})],
  ['reading with a wrong password', 401, 'GET', () => '/sample-public', () => ({ ...ann, pass: ben.pass })],
  [
    'reading with a wrong password that contains an umlaut',
    401,
    'GET',
    () => '/sample-public',
    () => ({ ...ann, pass: ann.pass.replace(/.$/, 'ü') }),
  ],
  ['reading documents of another user', 403, 'GET', () => `${getPath(ann)}/_all_docs`, () => ben],
  ['creating a database', 403, 'PUT', () => '/sample-user_c', () => ann],
  ["deleting the user's own database", 403, 'DELETE', () => getPath(ann), () => ann],
  ['writing shared documents', 403, 'PUT', () => '/sample-query/x', () => ann],
  [
    "running a view in the user's own database",
    403,
    'GET',
    () => `${getPath(ann)}/%5Fdesign/x/_view/y`,
    () => ann,
  ],
  ['listing all databases', 403, 'GET', () => '/_all_dbs', () => ann],
])('on the document server, %s returns status %i', async (_title, status, method, path, user) => {
  const body = method === 'PUT' ? {} : undefined
  expect((await send(method, path(), user(), body)).status).toBe(status)
})

// The check of the URL refuses the filters and the temporary view; "[filter]" is caught because
// the parameter name only has to contain "filter". The design documents pass that check, since
// "_bulk_docs" or "harmless" looks like an ordinary write to the user's own database. Their 403
// comes from the check of each `_id` before storage.
test.each([
  ['a design document', 'POST', '', { _id: '_design/x' }],
  ['a design document in a list', 'POST', '/_bulk_docs', { docs: [{ _id: '_design/x' }] }],
  [
    'a replicated design document',
    'POST',
    '/_bulk_docs',
    { docs: [{ _id: '_design/x', _rev: '1-a' }], new_edits: false },
  ],
  ['a design document with another id in the URL', 'PUT', '/harmless', { _id: '_design/x' }],
  ['a filter', 'GET', '/_changes?filter=x/y', undefined],
  ['a filter in brackets', 'GET', '/_changes?[filter]=x/y', undefined],
  ['a temporary view', 'POST', '/_temp_view', { map: 'function () {}' }],
])('users cannot run their own functions on the server with %s', async (_title, method, path, body) => {
  expect((await send(method, getPath(ann) + path, ann, body)).status).toBe(403)
  await expectServerToWork()
})

test.each([
  ['a revision history that is not a list', { _revisions: { start: 1, ids: 5 } }],
  ['an empty revision history', { _revisions: { start: 1, ids: [] } }],
  ['a revision history without a start number', { _revisions: { ids: ['a'] } }],
  ['20,000 revisions', { _revisions: { start: 20_000, ids: Array(20_000).fill('a') } }],
  ['a revision number that cannot be increased', { _rev: `${2 ** 53 - 1}-a` }],
  ['a revision tree', { _rev_tree: [{ pos: 1, ids: ['b', {}, []] }] }],
  ['an attachment without data', { _attachments: { cover: { data: 5 } } }],
])('a document with %s is rejected without crashing the server', async (_title, fields) => {
  // `fields` comes last, so that a row can replace the valid `_rev`. The row with 20,000 revisions
  // has a matching start number, so it is the limit of 1000 that refuses it. The number 2 ** 53 -
  // 1 is refused because it is above 2 ** 50.
  const docs = [{ _id: 'broken', _rev: '1-a', ...fields }]
  const response = await send('POST', `${getPath(ann)}/_bulk_docs`, ann, { docs, new_edits: false })
  expect(response.status).toBe(400)
  await expectServerToWork()
})

const deeplyNested = `{ "deep": ${'['.repeat(100_000)}${']'.repeat(100_000)} }`

test.each([
  ['a document with 100,000 nested lists', 400, 'PUT', '/_local/deep', deeplyNested],
  ['revision ids in 100,000 nested lists', 400, 'POST', '/_revs_diff', deeplyNested],
  ['revision ids that are not a list', 400, 'POST', '/_revs_diff', { existing: 5 }],
  ['an incomplete multipart body', 400, 'PUT', '/existing', '--b', 'multipart/related; boundary=b'],
  [
    '1,000 versions of one document',
    400,
    'POST',
    '/_bulk_docs',
    { docs: Array(1000).fill({ _id: 'existing' }) },
  ],
  [
    'a request for the newest successor of an unknown revision',
    404,
    'GET',
    '/existing?rev=9-a&latest=true',
    undefined,
  ],
])('the server rejects %s and keeps running', async (_title, status, method, path, body, type?: string) => {
  // Creates the document that some rows refer to. From the second row on, this is a conflict, so
  // the status is not checked.
  await send('PUT', `${getPath(ann)}/existing`, ann, {})
  expect((await send(method, getPath(ann) + path, ann, body, type)).status).toBe(status)
  await expectServerToWork()
})

test('the files of an idle database are closed, and opened again for the next request', async () => {
  const path = getPath(ann)
  // Not awaited, because this request has to stay open while the files are closed and opened
  // again. It ends with the next change, which is the document `later`.
  const changes = send('GET', `${path}/_changes?feed=longpoll&since=now`, ann).then((response) =>
    response.text(),
  )
  // Opens 24 other databases, two for each guest. Only 20 idle ones stay open, so those of Ann are closed.
  for (let guest = 0; guest < 12; guest += 1) await signIn(`guest-${guest}`)
  const files = leveldown(join(folder, 'documents', path))
  // LevelDB locks a folder for one owner. `open` therefore reports an error, which is truthy,
  // until the server has closed the files. After that, the test itself holds the lock until it
  // calls `close`.
  await expect.poll(() => new Promise((done) => files.open({}, done))).toBeFalsy()
  // While the files are locked, requests fail, but the server keeps running.
  expect((await send('GET', `${path}/note`, ann)).ok).toBe(false)
  await new Promise((done) => files.close(done))

  expect((await send('PUT', `${path}/later`, ann, {})).status).toBe(201)
  expect(await changes).toContain('later')
  expect((await send('GET', `${path}/note`, ann)).status).toBe(200)
})

test('the database of a study class can only be read by its participants, and no user can write to it', async () => {
  const { documents } = server.services
  // The server finds this document by the user's name and turns `classId` 7 into the database name
  // `course_7`. Ben is not listed, so he gets no access.
  await documents.getDatabase('query').put({
    _id: 'course-7',
    type: 'StudyClass',
    classId: '7',
    teachers: {},
    students: { [ann.user]: {} },
  } as object)
  await documents.getDatabase('course_7').info()

  const view = await send('GET', `/sample-query/_design/schema/_view/courseByUser?key="${ann.user}"`, ann)
  expect(((await view.json()) as { rows: unknown[] }).rows).toHaveLength(1)
  expect((await send('GET', '/course_7/_all_docs', ann)).status).toBe(200)
  expect((await send('GET', '/course_7/_all_docs', ben)).status).toBe(403)
  expect((await send('PUT', '/course_7/x', ann, {})).status).toBe(403)
})
