import { expect, test, vi } from 'vitest'
import { openDatabaseForTest } from '@/data/agent/openDatabaseForTest'
import { changeDocument } from '@/data/documents/changeDocument'
import type { TagsDocument } from '@/data/documents/UserDocuments'

const id = 'tags-b1'
const addValue = (value: number) => (stored?: TagsDocument) => ({
  type: 'tags' as const,
  values: [...(stored?.values ?? []), { id: value }],
})

test('changes asked for at once all arrive, and fields that they do not know stay', async () => {
  const database = openDatabaseForTest()
  await database.put({ _id: id, changedAt: 7 })
  const changes = [1, 2, 3].map((value) => changeDocument<TagsDocument>(database, id, addValue(value)))
  const results = await Promise.all(changes)
  expect(results.at(-1)).toMatchObject({ _id: id, values: [{ id: 1 }, { id: 2 }, { id: 3 }], changedAt: 7 })
  expect(await database.get(id)).toEqual(results.at(-1))
})

test('nothing is written when nothing differs', async () => {
  const database = openDatabaseForTest()
  const first = await changeDocument<TagsDocument>(database, id, addValue(1))
  const write = vi.spyOn(database, 'put')
  expect(await changeDocument<TagsDocument>(database, id, () => ({ values: [{ id: 1 }] }))).toEqual(first)
  expect(await changeDocument<TagsDocument>(database, id, () => undefined)).toEqual(first)
  expect(write).not.toHaveBeenCalled()
})

test('a revision that came in between is read, and the change made again', async () => {
  const database = openDatabaseForTest()
  const other = { ...(await changeDocument<TagsDocument>(database, id, addValue(1))), values: [{ id: 9 }] }
  let isFirst = true
  const { put } = database
  vi.spyOn(database, 'put').mockImplementation(async (document) => {
    if (isFirst) {
      isFirst = false
      await put.call(database, other)
    }
    return put.call(database, document)
  })
  const result = await changeDocument<TagsDocument>(database, id, addValue(2))
  expect(result.values).toEqual([{ id: 9 }, { id: 2 }])
})

test('a document that cannot be written or read is no reason to wait for ever, or to start a new one', async () => {
  const database = openDatabaseForTest()
  const conflict = Object.assign(new Error(), { status: 409, name: 'conflict' })
  const write = vi.spyOn(database, 'put').mockRejectedValue(conflict)
  await expect(changeDocument<TagsDocument>(database, id, addValue(1))).rejects.toMatchObject({
    name: 'conflict',
  })
  expect(write).toHaveBeenCalledTimes(5)
  vi.spyOn(database, 'get').mockRejectedValue(Object.assign(new Error('broken'), { status: 500 }))
  await expect(changeDocument<TagsDocument>(database, id, addValue(1))).rejects.toThrow('broken')
  expect(write).toHaveBeenCalledTimes(5)
})
