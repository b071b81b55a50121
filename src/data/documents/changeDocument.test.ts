/*
 * Checks how `changeDocument` handles queued changes, unchanged content, conflicts and read
 * errors. The tests share one document id, and each opens its database itself. Spies on `put` and
 * `get` count the saves or make them fail.
 */
import { expect, test, vi } from 'vitest'
import { openDatabaseForTest } from '@/data/agent/openDatabaseForTest'
import { changeDocument } from '@/data/documents/changeDocument'
import type { TagsDocument } from '@/data/documents/UserDocuments'

const id = 'tags-b1'
/**
 * Appends to the stored list, so a change that worked on outdated content would show up as a
 * missing value.
 */
const addValue = (value: number) => (stored?: TagsDocument) => ({
  type: 'tags' as const,
  values: [...(stored?.values ?? []), { id: value }],
})

test('simultaneous changes are all saved, and other fields of the document are kept', async () => {
  const database = openDatabaseForTest()
  await database.put({ _id: id, changedAt: 7 })
  // Starts all three calls before any is awaited. The queue for this id runs them in order, so the
  // last result contains 1, 2 and 3.
  const changes = [1, 2, 3].map((value) => changeDocument<TagsDocument>(database, id, addValue(value)))
  const results = await Promise.all(changes)
  expect(results.at(-1)).toMatchObject({ _id: id, values: [{ id: 1 }, { id: 2 }, { id: 3 }], changedAt: 7 })
  expect(await database.get(id)).toEqual(results.at(-1))
})

test('a change that changes nothing is not saved', async () => {
  const database = openDatabaseForTest()
  const first = await changeDocument<TagsDocument>(database, id, addValue(1))
  const put = vi.spyOn(database, 'put')
  expect(await changeDocument<TagsDocument>(database, id, () => ({ values: [{ id: 1 }] }))).toEqual(first)
  expect(await changeDocument<TagsDocument>(database, id, () => undefined)).toEqual(first)
  expect(put).not.toHaveBeenCalled()
})

test('after a conflict, the change is repeated with the newer revision', async () => {
  const database = openDatabaseForTest()
  const otherRevision = {
    ...(await changeDocument<TagsDocument>(database, id, addValue(1))),
    values: [{ id: 9 }],
  }
  let isFirst = true
  // Taken before the spy replaces it, so that the mock can still save.
  const { put } = database
  vi.spyOn(database, 'put').mockImplementation(async (document) => {
    if (isFirst) {
      isFirst = false
      // Saves another revision between the load and the save of the first attempt. The second
      // attempt then loads 9 and appends 2.
      await put.call(database, otherRevision)
    }
    return put.call(database, document)
  })
  const result = await changeDocument<TagsDocument>(database, id, addValue(2))
  expect(result.values).toEqual([{ id: 9 }, { id: 2 }])
})

test('changing a document rejects after five conflicts, and if the document cannot be read', async () => {
  const database = openDatabaseForTest()
  const conflict = Object.assign(new Error(), { status: 409, name: 'conflict' })
  const put = vi.spyOn(database, 'put').mockRejectedValue(conflict)
  await expect(changeDocument<TagsDocument>(database, id, addValue(1))).rejects.toMatchObject({
    name: 'conflict',
  })
  expect(put).toHaveBeenCalledTimes(5)
  vi.spyOn(database, 'get').mockRejectedValue(Object.assign(new Error('broken'), { status: 500 }))
  await expect(changeDocument<TagsDocument>(database, id, addValue(1))).rejects.toThrow('broken')
  // Still five, because the failed read ends the call before it reaches `put`.
  expect(put).toHaveBeenCalledTimes(5)
})
