/*
 * Tests over HTTP how editors and administrators change, copy, publish and delete publications,
 * and what other users then see. All tests share one back end and four sessions, and `call` picks
 * the session by the kind of user. Most tests make a change as one user and then fetch the same
 * list as another, because visibility depends on who asks. Since the state is shared, a test that
 * changes the catalogue has to restore it, as the one about unavailable books does.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'
import { listAllBooks } from '../files/listAllBooks'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
const runIds = { guest: '', user: '', editor: '', administrator: '' }
type User = keyof typeof runIds

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  // The guest gets a session too, but one without an account.
  const accounts = { guest: undefined, user: experiencedUserId, editor: 'sample-editor' }
  for (const [user, id] of Object.entries({ ...accounts, administrator: 'sample-librarian' })) {
    runIds[user as User] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

async function call<T = RawPublication>(user: User, request: string, data: object = {}): Promise<T> {
  const [method = '', path = ''] = request.split(' ')
  // POST and PUT send the data as a JSON body, GET and DELETE in the query. The run id is in the
  // query in both cases.
  const hasBody = method === 'POST' || method === 'PUT'
  const query = new URLSearchParams({ RunId: runIds[user], ...(hasBody ? {} : data) })
  const body = hasBody ? JSON.stringify(data) : undefined
  return (await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })).json() as Promise<T>
}

/**
 * Sends all ids as one list, which the server accepts or refuses as a whole. Success gives an
 * empty object, a refusal has a `message`.
 */
const setAccessStatus = (status: string, ...ids: string[]) =>
  call(
    'administrator',
    'POST publications/persistAccessStatus',
    ids.map((id) => ({ id, status, language: 'en' })),
  )

/**
 * Fetches the library as this user sees it. If the collection is missing from it, `items` is
 * undefined, which differs from an empty list.
 */
async function fetchLibrary(user: User) {
  const { libraryView } = await call<{ libraryView: Catalogue }>(user, 'GET publications/studyGuidesView')
  const { hash } = await call<{ hash: string }>(user, 'GET publications/libraryViewHash')
  const collection = libraryView.en?.find(({ id }) => id === 'the-ferry-almanac')
  const items = collection?.type === 'Collection' ? collection.items.map(({ id }) => id) : undefined
  return { hash, items, version: collection?.version, ids: listAllBooks(libraryView).map(({ id }) => id) }
}

// An editor without the administrator role cannot delete a book, since books have no owner to
// compare with. The request about the default study guide names no guide, so it is refused
// whatever the book is.
test.each([
  ['POST publications/persistStatus', { id: 'set-first-evenings', status: 0, type: 'LibrarySet' }],
  ['POST publications/persistDefaultStudyGuide', { bookId: 'the-tall-chair' }],
  ['DELETE publications/erasePublication', { publicationId: 'the-tall-chair', type: 'Book' }],
  ['POST studyGuide/createCopy', { studyGuideId: 'g' }],
  ['POST studyGuide/pushChanges', { originalStudyGuideId: 'g' }],
])('%s is refused if the publication does not belong to the editor', async (request, data) => {
  expect(await call('editor', request, data)).toHaveProperty('message')
})

test('if a book becomes unavailable, only editors still see it, and its collection gets a new version', async () => {
  const before = await fetchLibrary('user')
  expect(before.items).toHaveLength(3)
  const [item = '', ...others] = before.items ?? []
  // Only the first of the three books becomes unavailable, so the collection itself remains.
  expect(await setAccessStatus('NotAvailable', item)).toEqual({})
  const after = await fetchLibrary('user')
  expect(after.items).toEqual(others)
  expect([after.hash, after.version]).not.toEqual([before.hash, before.version])
  expect(after.version).not.toBe(before.version)
  const libraryOfEditor = await fetchLibrary('editor')
  expect(libraryOfEditor.items).toEqual(before.items)
  // The editor still sees all three books, so the hash has to depend on who asks and not just on
  // the catalogue.
  expect(libraryOfEditor.hash).not.toBe(after.hash)

  const search = (user: User) =>
    call<{ totalResults: number }>(user, 'GET publications/searchText', { publicationId: item, text: 'the' })
  expect((await search('user')).totalResults).toBe(0)
  // The editor's results prove that the word occurs in the book, so the user's 0 comes from the
  // access status.
  expect((await search('editor')).totalResults).toBeGreaterThan(0)

  await setAccessStatus('NotAvailable', ...others)
  // With its last book unavailable, the whole collection disappears for the guest.
  expect((await fetchLibrary('guest')).items).toBeUndefined()
  expect(await setAccessStatus('Available', 'unknown-book')).toHaveProperty('message')
  // Makes the three books available again for the tests that follow.
  await setAccessStatus('Available', ...(before.items ?? []))
  // The version is the same as at the start, so it follows from the content and is not a counter.
  expect((await fetchLibrary('user')).version).toBe(before.version)
})

test('an administrator can create only one library set, and can change a published one by editing a copy', async () => {
  const listSets = (user: User) => call<RawPublication[]>(user, 'GET libraryset/librarySetSearch')
  const { id } = await call('administrator', 'POST libraryset/librarySet')
  expect(await call('administrator', 'POST libraryset/librarySet')).toHaveProperty('message')
  // Copying works although a second new set was just refused, so copies do not count towards that
  // limit.
  const copy = await call('administrator', 'POST libraryset/copyLibrarySet', {
    originalId: 'set-first-evenings',
  })
  const query = { ...copy, name: 'Long Evenings', readingTime: 5, publicationIds: ['the-tall-chair'] }
  expect(await call('administrator', 'PUT libraryset/librarySet', { query })).toEqual({ id: copy.id })
  // The administrator sees the original, the new draft and the copy. Users still get the original
  // under its old name, because editing the copy does not touch it.
  expect((await listSets('administrator')).map((set) => set.id)).toEqual(['set-first-evenings', id, copy.id])
  expect(await listSets('user')).toMatchObject([{ name: 'First Evenings' }])

  const request = { originalId: 'set-first-evenings', copyId: copy.id }
  // Moves the changes from the copy into the published set, which stays published.
  await call('administrator', 'PUT libraryset/copyLibrarySet', request)
  const [published, ...drafts] = await listSets('user')
  expect(published).toMatchObject({
    name: 'Long Evenings',
    publicationIds: ['the-tall-chair'],
    publicationStatus: 1,
  })
  // Users see neither a reference to the copy nor any draft.
  expect([published?.copyId, drafts]).toEqual([undefined, []])
})

test('users see a study guide once it is published, and its editor can change it by editing a copy', async () => {
  const bookId = 'the-tall-chair'
  const listGuides = async (user: User) =>
    (await call<{ rows: PublicationsData[string] }>(user, 'GET publications/studyMaterials')).rows
  const { _id: id } = await call('editor', 'POST materials/update', { bookId, editor: true })
  // A new study guide starts as a draft, which its editor sees but other users do not.
  expect(await listGuides('user')).toEqual([])
  const statusChange = { id, status: 1, type: 'StudyGuide' }
  expect(await call('editor', 'POST publications/persistStatus', statusChange)).toEqual({})
  // No name was sent when the guide was created, so the server supplied this one.
  expect(await listGuides('user')).toMatchObject([{ _id: id, name: 'The Tall Chair', bookId }])
  await call('editor', 'POST publications/persistDefaultStudyGuide', { bookId, defaultStudyGuideId: id })
  expect(await call('user', 'GET publications/getBookInfo', { id: bookId })).toMatchObject({
    defaultStudyGuideId: id,
    relatedStudyGuides: [{ id }],
  })
  const { _id: copyId } = await call('editor', 'POST studyGuide/createCopy', { studyGuideId: id })
  expect(await listGuides('editor')).toHaveLength(2)
  const guideIds = { originalStudyGuideId: id, copyStudyGuideId: copyId }
  // The response has the id of the original, so the default study guide set above still refers to
  // an existing guide.
  expect(await call('editor', 'POST studyGuide/pushChanges', guideIds)).toMatchObject({ _id: id })
  const deletion = { publicationId: id, type: 'StudyGuide' }
  expect(await call('editor', 'DELETE publications/erasePublication', deletion)).toEqual({})
  // Administrators also see drafts, and deleting removes a single guide. An empty list therefore
  // means that `pushChanges` had already removed the copy.
  expect(await listGuides('administrator')).toEqual([])
})
