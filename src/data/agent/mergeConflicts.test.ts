import { expect, test, vi } from 'vitest'
import type { StoredDocument } from '@/core/StoredDocument'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { mergeConflicts, mergeUncheckedConflicts } from '@/data/agent/mergeConflicts'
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

test('devices that receive the same revisions in a different order save the same merged document', async () => {
  const revisions = [bookmarks('2-b', 'x', 'y'), bookmarks('2-a', 'x', 'z'), bookmarks('1-c', 'w')]
  const devices = [openDatabaseForTest(), openDatabaseForTest()]
  const [one, two] = await Promise.all(
    devices.map(async (database, index) => {
      await receive(database, ...(index ? revisions : revisions.toReversed()))
      const [merged] = await mergeConflicts(database, [id])
      const stored = await database.pouch.get(id, { conflicts: true })
      expect(stored).toMatchObject({ bookmarks: (merged as { bookmarks?: object[] }).bookmarks })
      expect(stored._conflicts).toBeUndefined()
      return stored
    }),
  )
  expect(one).toMatchObject({ bookmarks: [{ id: 'w' }, { id: 'x' }, { id: 'z' }, { id: 'y' }] })
  expect(two).toEqual(one)
})

test('no change is lost if the merged document cannot be saved', async () => {
  const database = openDatabaseForTest()
  await receive(database, bookmarks('2-a', 'x'), bookmarks('2-b', 'y'))
  vi.spyOn(database.pouch, 'put').mockRejectedValueOnce(new Error('no space'))
  await expect(mergeConflicts(database, [id])).rejects.toThrow('no space')
  expect(await mergeConflicts(database, [id])).toMatchObject([{ bookmarks: [{ id: 'x' }, { id: 'y' }] }])
})

test('a merged compilation counts the words of all items, and does not contain deleted items', async () => {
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
  const [merged] = await mergeConflicts(database, ['compilation-1_ann'])
  expect(merged).toMatchObject({ wordsCount: 200, selectionsCount: 2, items: { length: 2 } })
})

test.each([
  ['none, so it remains deleted', ['compitem-1'], []],
  ['one item', ['compitem-1', 'compitem-2'], ['compitem-2']],
])(
  'a deleted compilation keeps only the items that another device has added: %s',
  async (_title, items, remainingItems) => {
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
    if (remainingItems.length) {
      expect(stored).toMatchObject({ items: remainingItems, wordsCount: 80, selectionsCount: 1 })
    } else {
      expect(stored).toMatchObject({ _id: compilationId, _deleted: true })
    }
    const { rows } = await database.pouch.allDocs({ keys: [compilationId], include_docs: true })
    expect(rows[0]).toMatchObject(
      remainingItems.length ? { doc: { items: remainingItems } } : { value: { deleted: true } },
    )
  },
)

test('mergeUncheckedConflicts merges conflicts that have arrived since the last check, and reads no other documents', async () => {
  const database = openDatabaseForTest()
  await database.put({ _id: 'tags-old' })
  await receive(database, bookmarks('1-a', 'x'), bookmarks('1-b', 'y'))
  const loadBookmarks = () => database.pouch.get(id, { conflicts: true })
  await mergeUncheckedConflicts(database)
  expect(await loadBookmarks()).toMatchObject({ bookmarks: [{ id: 'x' }, { id: 'y' }] })
  // The second check covers what the first one has saved.
  await mergeUncheckedConflicts(database)

  await receive(database, bookmarks('1-c', 'z'))
  const query = vi.spyOn(database.pouch, 'allDocs')
  await mergeUncheckedConflicts(database)
  const merged = await loadBookmarks()
  expect(merged).toMatchObject({ bookmarks: expect.arrayContaining([{ id: 'z' }]) })
  expect(merged._conflicts).toBeUndefined()
  expect(query.mock.calls).toMatchObject([[{ keys: [id] }]])
})
