import { afterAll, beforeAll, expect, test } from 'vitest'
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
import { addSampleAccounts, experiencedUserId } from './addSampleAccounts'

let server: StartedBackEnd

beforeAll(async () => {
  server = await startBackEndForTest()
  await addSampleAccounts(server.services)
}, 60_000)
afterAll(() => server.close())

const json = async <T>(path: string): Promise<T> =>
  (await fetch(`${server.origin}/server/${path}`)).json() as Promise<T>

async function readIndex(bookId: string): Promise<IndexEntry[]> {
  const { map } = await json<FileMap>(`files/${bookId}/publication.json`)
  return Object.values(await json<Record<string, IndexEntry>>(`files/${bookId}/${map['index.json']}`))
}

test('a new device gets the reader’s documents, with notes on words that are there', async () => {
  const { runId, user } = await createSession(server.services, experiencedUserId)
  const dump = async (name: string): Promise<StoredDocument[]> =>
    (await json<{ doc: StoredDocument }[]>(`rest/couch/${name}?RunId=${runId}`)).map(({ doc }) => doc)
  const documents = await dump('getInitDump')
  const ofType = <T extends StoredDocument>(type: string) =>
    documents.find((document) => document.type === type) as T
  expect(documents.every(({ _id, _rev }) => _id.endsWith(`_${user.sync.user}`) && _rev)).toBe(true)
  expect(ofType<BookmarksDocument>('bookmarks').bookmarks).toHaveLength(30)

  const index = await readIndex('the-tall-chair')
  const { notes } = ofType<UserNotesDocument>('usernotes')
  expect(notes).toHaveLength(400)
  for (const { blockId, start, end } of notes) {
    const entry = index.find((candidate) => candidate.blockId === blockId)
    expect(entry?.id).toBe(`para_${String(start).split('.')[0]}`)
    expect(deserialize(String(start)).precedes(deserialize(String(end)))).toBe(true)
  }

  const compilations = await dump('getInitPublicationsDump')
  const lists = compilations.filter(({ type }) => type === 'Compilation') as CompilationDocument[]
  const items = lists.flatMap((list) => list.items.map((id) => `${id}_${user.sync.user}`))
  expect(lists).toHaveLength(2)
  expect(compilations.map(({ _id }) => _id)).toEqual(expect.arrayContaining(items))
  for (const { blockId, publication } of compilations as CompilationItemDocument[]) {
    if (!blockId) continue
    const { id, locator } = publication as PublicationParaInfo
    expect(await readIndex(id)).toContainEqual(expect.objectContaining({ id: locator, blockId }))
  }
})

test('a reader asks for his own place in a book, and only for that', async () => {
  const path = 'rest/userstudy/userReadingPosition?publicationId=the-tall-chair'
  const ask = async (userId: string): Promise<Partial<BookProgressDocument>> => {
    const { runId } = await createSession(server.services, userId)
    return json(`${path}&RunId=${runId}`)
  }
  const { ranges = [], _rev } = await ask(experiencedUserId)
  expect(_rev).toMatch(/^1-/)
  expect(ranges.length).toBeGreaterThan(50)
  expect(await ask('sample-newcomer')).toEqual({})
  expect(await json(path)).toEqual({ message: expect.any(String) })
})
