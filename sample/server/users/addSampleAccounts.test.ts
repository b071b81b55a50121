import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type {
  BookmarksDocument,
  BookProgressDocument,
  CompilationDocument,
  CompilationItemDocument,
  UserNotesDocument,
} from '@/data/documents/UserDocuments'
import type { PublicationParaInfo } from '@/library/records/createPublicationParaInfo'
import { deserialize } from '@/reader/text/LocatorModel'
import type { IndexEntry } from '../../library/publishing/assembleText'
import type { FileMap } from '../../library/publishing/writePublication'
import { createSession } from '../sessions/createSession'
import { startBackEndForTest, type StartedBackEnd } from '../testing/startBackEndForTest'
import { addSampleAccounts, experiencedUserId, resetSamplePasswords } from './addSampleAccounts'

let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
}, 60_000)
afterAll(() => server.close())

const getJson = async <T>(path: string): Promise<T> =>
  (await fetch(`${server.origin}/server/${path}`)).json() as Promise<T>

async function readIndex(bookId: string): Promise<IndexEntry[]> {
  const { map } = await getJson<FileMap>(`files/${bookId}/publication.json`)
  return Object.values(await getJson<Record<string, IndexEntry>>(`files/${bookId}/${map['index.json']}`))
}

test('a new device receives the documents of the sample user, with notes and excerpts that match the books', async () => {
  const { runId, user } = await createSession(server.services, experiencedUserId)
  const loadDocuments = async (request: string): Promise<StoredDocument[]> =>
    (await getJson<{ doc: StoredDocument }[]>(`rest/couch/${request}?RunId=${runId}`)).map(({ doc }) => doc)
  const documents = await loadDocuments('getInitDump')
  const findByType = <T extends StoredDocument>(type: string) =>
    documents.find((document) => document.type === type) as T
  const recentBooksId = `recentbook-${user.sync.user}`
  expect(findByType('RecentBook')._id).toBe(recentBooksId)
  const others = documents.filter(({ _id }) => _id !== recentBooksId)
  expect(others.every(({ _id, _rev }) => _id.endsWith(`_${user.sync.user}`) && _rev)).toBe(true)
  expect(findByType<BookmarksDocument>('bookmarks').bookmarks).toHaveLength(30)

  const index = await readIndex('the-tall-chair')
  const { notes } = findByType<UserNotesDocument>('usernotes')
  expect(notes).toHaveLength(400)
  for (const { blockId, start, end } of notes) {
    const paragraph = index.find((entry) => entry.blockId === blockId)
    expect(paragraph?.id).toBe(`para_${String(start).split('.')[0]}`)
    expect(deserialize(String(start)).precedes(deserialize(String(end)))).toBe(true)
  }

  const compilationDocuments = await loadDocuments('getInitPublicationsDump')
  const compilations = compilationDocuments.filter(
    ({ type }) => type === 'Compilation',
  ) as CompilationDocument[]
  const itemIds = compilations.flatMap(({ items }) => items.map((id) => `${id}_${user.sync.user}`))
  expect(compilations).toHaveLength(2)
  expect(compilationDocuments.map(({ _id }) => _id)).toEqual(expect.arrayContaining(itemIds))
  for (const { blockId, publication } of compilationDocuments as CompilationItemDocument[]) {
    if (!blockId) continue
    const { id, locator } = publication as PublicationParaInfo
    expect(await readIndex(id)).toContainEqual(expect.objectContaining({ id: locator, blockId }))
  }
})

test('a request for the reading position returns only the position of the user who has sent it', async () => {
  const path = 'rest/userstudy/userReadingPosition?publicationId=the-tall-chair'
  const loadPosition = async (userId: string): Promise<Partial<BookProgressDocument>> => {
    const { runId } = await createSession(server.services, userId)
    return getJson(`${path}&RunId=${runId}`)
  }
  const { ranges = [], _rev } = await loadPosition(experiencedUserId)
  expect(_rev).toMatch(/^1-/)
  expect(ranges.length).toBeGreaterThan(50)
  expect(await loadPosition('sample-newcomer')).toEqual({})
  expect(await getJson(path)).toEqual({ message: expect.any(String) })
})

test('signing in to a sample account succeeds with the password that was printed for it', async () => {
  const print = vi.spyOn(console, 'log').mockImplementation(() => undefined)
  onTestFinished(() => print.mockRestore())
  await resetSamplePasswords(server.services)
  const output = print.mock.calls.flat().join('\n')
  const [, password = ''] = /librarian@lanternbook\.example +(\S+) +an administrator/.exec(output) ?? []
  const body = JSON.stringify({ userName: 'librarian@lanternbook.example', password })
  const response = await fetch(`${server.origin}/server/rest/session/email`, { method: 'POST', body })
  expect(await response.json()).toMatchObject({ user: { adminRole: true } })
})
