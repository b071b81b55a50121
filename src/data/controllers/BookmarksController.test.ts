import { expect, test, vi } from 'vitest'
import { BookmarksController } from '@/data/controllers/BookmarksController'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'

const { get, set, deleteBookmark } = BookmarksController
const addTo = (id: string) => ({ bookId: 'b1', materials: { bookmark: { id } } })
const removeFrom = (bookmarkId: string) => ({ bookId: 'b1', materials: { bookmarkId } })

test('bookmarks are kept in the order in which they were added, deleted ones with a mark', async () => {
  const place = createDocumentContextForTest()
  const { userRW } = place
  await Promise.all(['x', 'y', 'z'].map((id) => set(addTo(id), place)))
  await deleteBookmark(removeFrom('x'), place)
  expect(await get(userRW, 'b1')).toEqual([{ id: 'y' }, { id: 'z' }])
  expect(await userRW.get('bookmarks-b1')).toMatchObject({
    type: 'bookmarks',
    createdAt: expect.any(Number),
    bookmarks: [{ id: 'x', isDeleted: true, modifiedAt: expect.any(Number) }, { id: 'y' }, { id: 'z' }],
  })

  const write = vi.spyOn(userRW, 'put')
  await deleteBookmark(removeFrom('missing'), place)
  await deleteBookmark(removeFrom('x'), place)
  expect(write).not.toHaveBeenCalled()
  write.mockRejectedValue(new Error('full'))
  await expect(set(addTo('z'), place)).rejects.toThrow('full')
})

test('a damaged list counts as empty, and the next bookmark writes one again', async () => {
  const place = createDocumentContextForTest()
  const { userRW } = place
  await userRW.put({ _id: 'bookmarks-b1', changedAt: 7, ...{ bookmarks: 'x' } })
  expect(await get(userRW, 'b1')).toEqual([])
  await set(addTo('x'), place)
  expect(await userRW.get('bookmarks-b1')).toMatchObject({ bookmarks: [{ id: 'x' }], changedAt: 7 })
})
