import { expect, test } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { mergeConflicts } from '@/data/agent/mergeConflicts'
import { openDatabaseForTest } from '@/data/agent/openDatabaseForTest'

const id = 'bookmarks-b1_ann'

const bookmarks = (rev: string, ...ids: string[]): StoredDocument => ({
  _id: id,
  _rev: rev,
  type: 'bookmarks',
  ...{ bookmarks: ids.map((bookmark) => ({ id: bookmark })) },
})

async function receive(database: AgentDatabase, ...revisions: StoredDocument[]): Promise<void> {
  for (const revision of revisions) await database.bulkDocs([revision], { new_edits: false })
}

test('devices that receive the same revisions in another order write the same document, and are done', async () => {
  const revisions = [bookmarks('2-b', 'x', 'y'), bookmarks('2-a', 'x', 'z'), bookmarks('1-c', 'w')]
  const devices = [openDatabaseForTest(), openDatabaseForTest()]
  const [one, two] = await Promise.all(
    devices.map(async (database, index) => {
      await receive(database, ...(index ? revisions : revisions.toReversed()))
      const [joined] = await mergeConflicts(database, [id])
      const stored = await database.pouch.get(id, { conflicts: true })
      expect(stored).toMatchObject({ bookmarks: (joined as { bookmarks?: object[] }).bookmarks })
      expect(stored._conflicts).toBeUndefined()
      return stored
    }),
  )
  expect(one).toMatchObject({ bookmarks: [{ id: 'w' }, { id: 'x' }, { id: 'z' }, { id: 'y' }] })
  expect(two).toEqual(one)
})

test('a compilation counts the words of the joined items, and brings back none that was removed', async () => {
  const database = openDatabaseForTest()
  await database.put({ _id: 'compitem-1', ...{ wordsCount: 120 } })
  await database.put({ _id: 'compitem-2', ...{ wordsCount: 80 } })
  const { rev: _rev } = await database.put({ _id: 'compitem-3' })
  await database.put({ _id: 'compitem-3', _rev, _deleted: true })
  const compilation = (rev: string, ...items: string[]) => ({
    _id: 'compilation-1_ann',
    _rev: rev,
    type: 'Compilation',
    items,
  })
  await receive(database, compilation('1-a', 'compitem-1'), compilation('1-b', 'compitem-2', 'compitem-3'))
  const [joined] = await mergeConflicts(database)
  expect(joined).toMatchObject({ wordsCount: 200, selectionsCount: 2, items: { length: 2 } })
})

test.each([
  ['stays deleted when it was only changed elsewhere', ['compitem-1'], []],
  ['comes back with what was added to it elsewhere', ['compitem-1', 'compitem-2'], ['compitem-2']],
])('a deleted compilation %s', async (_, items, left) => {
  const database = openDatabaseForTest()
  const { rev: _rev } = await database.put({ _id: 'compitem-1' })
  await database.put({ _id: 'compitem-1', _rev, _deleted: true })
  await database.put({ _id: 'compitem-2', ...{ wordsCount: 80 } })
  const compilationId = 'compilation-1_ann'
  const revision = (_rev: string, fields: object) => ({ _id: compilationId, _rev, ...fields })
  await receive(
    database,
    revision('2-a', { _deleted: true }),
    revision('2-b', { type: 'Compilation', items, wordsCount: 200 }),
  )
  const [stored] = await mergeConflicts(database, [compilationId])
  if (left.length) expect(stored).toMatchObject({ items: left, wordsCount: 80, selectionsCount: 1 })
  else expect(stored).toMatchObject({ _id: compilationId, _deleted: true })
  const { rows } = await database.pouch.allDocs({ keys: [compilationId], include_docs: true })
  expect(rows[0]).toMatchObject(left.length ? { doc: { items: left } } : { value: { deleted: true } })
})
