import { expect, test, vi } from 'vitest'
import { BookmarksController } from '@/data/controllers/BookmarksController'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'

const { get, set, deleteBookmark } = BookmarksController
const addTo = (id: string) => ({ bookId: 'b1', materials: { bookmark: { id } } })
const removeFrom = (bookmarkId: string) => ({ bookId: 'b1', materials: { bookmarkId } })

test('bookmarks stay in the order in which they were added, and deleted ones are only marked', async () => {
  const context = createDocumentContextForTest()
  const { userRW } = context
  await Promise.all(['x', 'y', 'z'].map((id) => set(addTo(id), context)))
  await deleteBookmark(removeFrom('x'), context)
  expect(await get(userRW, 'b1')).toEqual([{ id: 'y' }, { id: 'z' }])
  expect(await userRW.get('bookmarks-b1')).toMatchObject({
    type: 'bookmarks',
    createdAt: expect.any(Number),
    bookmarks: [{ id: 'x', isDeleted: true, modifiedAt: expect.any(Number) }, { id: 'y' }, { id: 'z' }],
  })

  const write = vi.spyOn(userRW, 'put')
  await deleteBookmark(removeFrom('missing'), context)
  await deleteBookmark(removeFrom('x'), context)
  expect(write).not.toHaveBeenCalled()
  write.mockRejectedValue(new Error('full'))
  await expect(set(addTo('z'), context)).rejects.toThrow('full')
})

test('a damaged list counts as empty, and the next bookmark replaces it', async () => {
  const context = createDocumentContextForTest()
  const { userRW } = context
  await userRW.put({ _id: 'bookmarks-b1', changedAt: 7, ...{ bookmarks: 'x' } })
  expect(await get(userRW, 'b1')).toEqual([])
  await set(addTo('x'), context)
  expect(await userRW.get('bookmarks-b1')).toMatchObject({ bookmarks: [{ id: 'x' }], changedAt: 7 })
})
