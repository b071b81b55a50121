import { afterAll, beforeAll, expect, test } from 'vitest'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

type Request = [request: string, data?: object]

let server: StartedBackEnd
const runIds: Record<string, string> = { nobody: '' }
const [reader, editor] = [experiencedUserId, 'sample-editor']

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  runIds.guest = (await createSession(server.services)).runId
  for (const id of [reader, editor]) runIds[id] = (await createSession(server.services, id)).runId
}, 60_000)
afterAll(() => server.close())

async function send(user: string, request: string, data: object): Promise<unknown> {
  const [method = '', path = ''] = request.split(' ')
  const hasBody = method === 'POST' || method === 'PUT'
  const fields = Object.entries(hasBody ? {} : data).map(([name, value]) => [name, String(value)])
  const query = new URLSearchParams([...fields, ['RunId', runIds[user] ?? '']])
  const body = hasBody ? (data instanceof FormData ? data : JSON.stringify(data)) : undefined
  const answer = await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })
  return { status: answer.status, ...((await answer.json()) as object) }
}

/** Each says in every place that its sender is an administrator. */
function claimRights(data: object): object {
  if (Array.isArray(data) || data instanceof FormData) return data
  return { ...data, adminRole: true, editorRole: true }
}

function pictureForm(idField: string, id: string): FormData {
  const form = new FormData()
  form.append('file', new Blob([Uint8Array.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])]))
  form.append(idField, id)
  form.append('adminRole', 'true')
  return form
}

const profileRequests = (path: string, kind: string, id: string, name: string): Request[] => [
  [`GET ${path}/searchWithFilters`],
  [`GET ${path}/profile`, { [`${path}Id`]: id }],
  [`POST ${path}/save${kind}`, { _id: id, shortDescription: 'x' }],
  [`POST ${path}/clear${kind}`, { [`${path}Id`]: id }],
  [`POST ${path}/upload${kind}Image`, pictureForm(`${path}Id`, id)],
  [`DELETE ${path}/delete${kind}Image`, { [`${path}Id`]: id }],
  [`POST ${path}/generateAllAIFields`, { [`${path}Name`]: name }],
  [`POST ${path}/generateFieldByAI`, { [`${path}Name`]: name, field: 'shortDescription' }],
  [`POST ${path}/generateFAQFieldByAI`, { [`${path}Name`]: name, faq: [] }],
  [`POST ${path}/gather${kind}sReport`, { filters: {} }],
]

const ofAdministrators: Request[] = [
  ...profileRequests('author', 'Author', 'linnet-arkwell', 'Linnet Arkwell'),
  ...profileRequests('genre', 'Genre', 'humour', 'Humour'),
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

const ofEditors: Request[] = [
  ['POST publications/persistStatus', { id: 'set-first-evenings', status: 0, type: 'LibrarySet' }],
  ['POST publications/persistDefaultStudyGuide', { bookId: 'the-tall-chair', defaultStudyGuideId: 'g' }],
  ['DELETE publications/erasePublication', { publicationId: 'the-tall-chair', type: 'Book' }],
  ['POST studyGuide/createCopy', { studyGuideId: 'g' }],
  ['POST studyGuide/pushChanges', { originalStudyGuideId: 'g', copyStudyGuideId: 'h' }],
  ['POST materials/update', { bookId: 'the-tall-chair', editor: true }],
]

const asked = [
  ...ofAdministrators.map((request) => ({ request, others: ['nobody', 'guest', reader, editor] })),
  ...ofEditors.map((request) => ({ request, others: ['nobody', 'guest', reader] })),
].map(({ request: [request, data = {}], others }) => ({ request, data, others }))

test.each(asked)('$request is refused to everybody without the right to it', async (refused) => {
  const { request, data, others } = refused
  const before = JSON.stringify(server.services.state)
  for (const user of others) {
    expect(await send(user, request, claimRights(data)), user).toEqual({
      status: 200,
      message: expect.any(String),
    })
  }
  expect(JSON.stringify(server.services.state)).toBe(before)
})
