/*
 * Sends requests over HTTP to a started server and checks that senders below the required role get
 * a refusal and leave the server's state as it was. The lists of requests are built when the
 * module loads, and cases adds the senders to them by name. The run ids behind these names exist
 * only after beforeAll has created the sessions, so send looks them up at the moment of the call.
 * The cases share one server, so an unwanted change would stay in place for the cases after it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

/**
 * The HTTP method and the path below /server/rest/, separated by one space, then the fields to
 * send. If these are left out, cases replaces them with an empty object.
 */
type Request = [request: string, data?: object]

let server: StartedBackEnd
/** Ids of sample accounts. */
const [user, editor] = [experiencedUserId, 'sample-editor']
/** The run ids of the senders. A request without a session has an empty one. */
const runIds: Record<string, string> = { 'without a session': '' }

// The accounts are added before the sessions that refer to them by id. The session created without
// an id serves as the guest's. The hook may take up to 60 seconds.
beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  runIds.guest = (await createSession(server.services)).runId
  for (const id of [user, editor]) runIds[id] = (await createSession(server.services, id)).runId
}, 60_000)
afterAll(() => server.close())

/**
 * The method decides where the data goes: into the body for POST and PUT, otherwise into the query
 * as strings, so that true arrives as "true". The run id is in the query either way.
 */
async function send(sender: string, request: string, data: object): Promise<unknown> {
  const [method = '', path = ''] = request.split(' ')
  const hasBody = method === 'POST' || method === 'PUT'
  const fields = Object.entries(hasBody ? {} : data).map(([name, value]) => [name, String(value)])
  const query = new URLSearchParams([...fields, ['RunId', runIds[sender] ?? '']])
  // A form is passed on as it is, because fetch then writes the Content-Type with the boundary
  // itself.
  const body = hasBody ? (data instanceof FormData ? data : JSON.stringify(data)) : undefined
  const response = await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })
  // Status and JSON fields end up in one object, so a single comparison can check both.
  return { status: response.status, ...((await response.json()) as object) }
}

/** Adds the fields with which a client could pretend to be an administrator. */
function addRoles(data: object): object {
  // Spreading would turn an array into an object with the keys 0, 1 and so on, and would lose the
  // entries of a form. Such data has to bring its own adminRole.
  if (Array.isArray(data) || data instanceof FormData) return data
  return { ...data, adminRole: true, editorRole: true }
}

function createImageForm(idField: string, id: string): FormData {
  const form = new FormData()
  form.append('file', new Blob([Uint8Array.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])]))
  form.append(idField, id)
  form.append('adminRole', 'true')
  return form
}

/** Lists the requests that exist for authors as well as for genres. */
const listProfileRequests = (path: string, type: string, id: string, name: string): Request[] => [
  [`GET ${path}/searchWithFilters`],
  [`GET ${path}/profile`, { [`${path}Id`]: id }],
  [`POST ${path}/save${type}`, { _id: id, shortDescription: 'x' }],
  [`POST ${path}/clear${type}`, { [`${path}Id`]: id }],
  [`POST ${path}/upload${type}Image`, createImageForm(`${path}Id`, id)],
  [`DELETE ${path}/delete${type}Image`, { [`${path}Id`]: id }],
  [`POST ${path}/generateAllAIFields`, { [`${path}Name`]: name }],
  [`POST ${path}/generateFieldByAI`, { [`${path}Name`]: name, field: 'shortDescription' }],
  [`POST ${path}/generateFAQFieldByAI`, { [`${path}Name`]: name, faq: [] }],
  [`POST ${path}/gather${type}sReport`, { filters: {} }],
]

const administratorRequests: Request[] = [
  ...listProfileRequests('author', 'Author', 'linnet-arkwell', 'Linnet Arkwell'),
  ...listProfileRequests('genre', 'Genre', 'humour', 'Humour'),
  ['GET booksSeo/search'],
  ['POST booksSeo/saveBook', { _id: 'seo-the-tall-chair', publicationId: 'the-tall-chair' }],
  ['POST booksSeo/generateAllAIFields', { bookId: 'the-tall-chair' }],
  ['POST booksSeo/generateFieldByAI', { bookId: 'the-tall-chair', field: 'aboutAuthor' }],
  ['POST booksSeo/generateFAQFieldByAI', { bookId: 'the-tall-chair', faq: [] }],
  ['POST booksSeo/gatherBooksReport', { filters: {} }],
  ['POST publications/createReport', { filter: {} }],
  ['POST publications/persistAccessStatus', [{ id: 'the-night-baker', status: 'Hidden', adminRole: true }]],
  ['POST libraryset/librarySet'],
  ['PUT libraryset/librarySet', { query: { id: 'set-first-evenings', publicationIds: [] } }],
  ['POST libraryset/copyLibrarySet', { originalId: 'set-first-evenings' }],
  ['PUT libraryset/copyLibrarySet', { originalId: 'set-first-evenings' }],
  ['GET user/searchWithFilters'],
  ['GET user/collectUsersStatistics'],
  ['GET user/email', { email: 'newcomer@lanternbook.example' }],
  ['GET user/profile', { id: 'sample-newcomer' }],
  ['POST user/persistuserprofile', { profile: { id: 'sample-newcomer', name: 'Mole', adminRole: true } }],
  ['POST user/persistuserprofile', { profile: {}, profilePersistingInfo: { newUser: true } }],
  ['POST userActivityReport/gatherUserActivityReport', { filters: {} }],
]

const editorRequests: Request[] = [
  ['POST publications/persistStatus', { id: 'set-first-evenings', status: 0, type: 'LibrarySet' }],
  ['POST publications/persistDefaultStudyGuide', { bookId: 'the-tall-chair', defaultStudyGuideId: 'g' }],
  ['DELETE publications/erasePublication', { publicationId: 'the-tall-chair', type: 'Book' }],
  ['POST studyGuide/createCopy', { studyGuideId: 'g' }],
  ['POST studyGuide/pushChanges', { originalStudyGuideId: 'g', copyStudyGuideId: 'h' }],
  ['POST materials/update', { bookId: 'the-tall-chair', editor: true }],
]

/**
 * These are keys of runIds, not run ids, which do not exist yet when this line runs.
 */
const usersWithoutRole = ['without a session', 'guest', user]
/**
 * An administrator request gets four senders, an editor request three. The tuples become objects
 * because the test title takes $request from a field of that name.
 */
const cases = [
  ...administratorRequests.map((request) => ({ request, senders: [...usersWithoutRole, editor] })),
  ...editorRequests.map((request) => ({ request, senders: usersWithoutRole })),
].map(({ request: [request, data = {}], senders }) => ({ request, data, senders }))

test.each(cases)('$request is refused for users without the required role', async (refused) => {
  const { request, data, senders } = refused
  // Taken once per request, so the comparison at the end covers all of its senders together.
  const before = JSON.stringify(server.services.state)
  for (const sender of senders) {
    // The sender is the message of a failed check, because the title names only the request.
    // Further fields in the response, such as the result of an action that was carried out, make
    // the comparison fail.
    expect(await send(sender, request, addRoles(data)), sender).toEqual({
      status: 200,
      message: expect.any(String),
    })
  }
  // The response alone does not prove a refusal: an action could change something and still return
  // nothing but a message.
  expect(JSON.stringify(server.services.state)).toBe(before)
})
