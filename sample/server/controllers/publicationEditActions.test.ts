import { afterAll, beforeAll, expect, test } from 'vitest'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'
import { listAllBooks } from '../files/listAllBooks'
import type { Catalogue } from '../../library/publishing/publishLibrary'
import { addSampleAccounts, experiencedUserId } from '../users/addSampleAccounts'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'

let server: StartedBackEnd
const runIds = { guest: '', reader: '', editor: '', librarian: '' }
type User = keyof typeof runIds

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
  const accounts = { guest: undefined, reader: experiencedUserId, editor: 'sample-editor' }
  for (const [user, id] of Object.entries({ ...accounts, librarian: 'sample-librarian' })) {
    runIds[user as User] = (await createSession(server.services, id)).runId
  }
}, 60_000)
afterAll(() => server.close())

async function call<T = RawPublication>(user: User, request: string, data: object = {}): Promise<T> {
  const [method = '', path = ''] = request.split(' ')
  const hasBody = method === 'POST' || method === 'PUT'
  const query = new URLSearchParams({ RunId: runIds[user], ...(hasBody ? {} : data) })
  const body = hasBody ? JSON.stringify(data) : undefined
  return (await fetch(`${server.origin}/server/rest/${path}?${query}`, { method, body })).json() as Promise<T>
}

const setStatus = (status: string, ...ids: string[]) =>
  call(
    'librarian',
    'POST publications/persistAccessStatus',
    ids.map((id) => ({ id, status, language: 'en' })),
  )

async function readLibrary(user: User) {
  const { libraryView } = await call<{ libraryView: Catalogue }>(user, 'GET publications/studyGuidesView')
  const { hash } = await call<{ hash: string }>(user, 'GET publications/libraryViewHash')
  const almanac = libraryView.en?.find(({ id }) => id === 'the-ferry-almanac')
  const items = almanac?.type === 'Collection' ? almanac.items.map(({ id }) => id) : undefined
  return { hash, items, version: almanac?.version, ids: listAllBooks(libraryView).map(({ id }) => id) }
}

test.each([
  ['POST publications/persistStatus', { id: 'set-first-evenings', status: 0, type: 'LibrarySet' }],
  ['POST publications/persistDefaultStudyGuide', { bookId: 'the-tall-chair' }],
  ['DELETE publications/erasePublication', { publicationId: 'the-tall-chair', type: 'Book' }],
  ['POST studyGuide/createCopy', { studyGuideId: 'g' }],
  ['POST studyGuide/pushChanges', { originalStudyGuideId: 'g' }],
])('%s is for one’s own material alone', async (request, data) => {
  expect(await call('editor', request, data)).toHaveProperty('message')
})

test('readers see what is available, and a collection under another version when an item goes', async () => {
  const before = await readLibrary('reader')
  expect(before.items).toHaveLength(3)
  const [item = '', ...others] = before.items ?? []
  expect(await setStatus('NotAvailable', item)).toEqual({})
  const after = await readLibrary('reader')
  expect(after.items).toEqual(others)
  expect([after.hash, after.version]).not.toEqual([before.hash, before.version])
  expect(after.version).not.toBe(before.version)
  const editors = await readLibrary('editor')
  expect(editors.items).toEqual(before.items)
  expect(editors.hash).not.toBe(after.hash)

  const search = (user: User) =>
    call<{ totalResults: number }>(user, 'GET publications/searchText', { publicationId: item, text: 'the' })
  expect((await search('reader')).totalResults).toBe(0)
  expect((await search('editor')).totalResults).toBeGreaterThan(0)

  await setStatus('NotAvailable', ...others)
  expect((await readLibrary('guest')).items).toBeUndefined()
  expect(await setStatus('Available', 'nobody-knows-it')).toHaveProperty('message')
  await setStatus('Available', ...(before.items ?? []))
  expect((await readLibrary('reader')).version).toBe(before.version)
})

test('an administrator makes one set, and changes a published one in a copy', async () => {
  const listSets = (user: User) => call<RawPublication[]>(user, 'GET libraryset/librarySetSearch')
  const { id } = await call('librarian', 'POST libraryset/librarySet')
  expect(await call('librarian', 'POST libraryset/librarySet')).toHaveProperty('message')
  const copy = await call('librarian', 'POST libraryset/copyLibrarySet', { originalId: 'set-first-evenings' })
  const query = { ...copy, name: 'Long Evenings', readingTime: 5, publicationIds: ['the-tall-chair'] }
  expect(await call('librarian', 'PUT libraryset/librarySet', { query })).toEqual({ id: copy.id })
  expect((await listSets('librarian')).map((set) => set.id)).toEqual(['set-first-evenings', id, copy.id])
  expect(await listSets('reader')).toMatchObject([{ name: 'First Evenings' }])

  const request = { originalId: 'set-first-evenings', copyId: copy.id }
  await call('librarian', 'PUT libraryset/copyLibrarySet', request)
  const [published, ...drafts] = await listSets('reader')
  expect(published).toMatchObject({
    name: 'Long Evenings',
    publicationIds: ['the-tall-chair'],
    publicationStatus: 1,
  })
  expect([published?.copyId, drafts]).toEqual([undefined, []])
})

test('a study guide is its editor’s until it is published, and is changed in a copy', async () => {
  const bookId = 'the-tall-chair'
  const listGuides = async (user: User) =>
    (await call<{ rows: PublicationsData[string] }>(user, 'GET publications/studyMaterials')).rows
  const { _id: id } = await call('editor', 'POST materials/update', { bookId, editor: true })
  expect(await listGuides('reader')).toEqual([])
  const status = { id, status: 1, type: 'StudyGuide' }
  expect(await call('editor', 'POST publications/persistStatus', status)).toEqual({})
  expect(await listGuides('reader')).toMatchObject([{ _id: id, name: 'The Tall Chair', bookId }])
  await call('editor', 'POST publications/persistDefaultStudyGuide', { bookId, defaultStudyGuideId: id })
  expect(await call('reader', 'GET publications/getBookInfo', { id: bookId })).toMatchObject({
    defaultStudyGuideId: id,
    relatedStudyGuides: [{ id }],
  })
  const { _id: copyId } = await call('editor', 'POST studyGuide/createCopy', { studyGuideId: id })
  expect(await listGuides('editor')).toHaveLength(2)
  const push = { originalStudyGuideId: id, copyStudyGuideId: copyId }
  expect(await call('editor', 'POST studyGuide/pushChanges', push)).toMatchObject({ _id: id })
  const erased = { publicationId: id, type: 'StudyGuide' }
  expect(await call('editor', 'DELETE publications/erasePublication', erased)).toEqual({})
  expect(await listGuides('librarian')).toEqual([])
})
