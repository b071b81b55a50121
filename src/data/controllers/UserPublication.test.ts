import { expect, test } from 'vitest'
import { UserPublication } from '@/data/controllers/UserPublication'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'

const { getRecentBooks, update, remove } = UserPublication
const book = (publicationId: string) => ({ userPublication: { publicationType: 'Book', publicationId } })

test('the last four books are kept, the newest first, also where another device is ahead', async () => {
  const place = createDocumentContextForTest()
  const ahead = Date.now() + 600000
  const first = { userPublication: { ...book('a').userPublication, lastOpenedAt: ahead } }
  expect(await update(first, place)).toEqual({
    publicationId: 'a',
    lastOpenedAt: ahead,
    publicationType: 'Book',
  })
  for (const id of ['b', 'c', 'd', 'b', 'e']) await update(book(id), place)
  const document = await getRecentBooks(undefined, place)
  expect(document?.books.map(({ publicationId }) => publicationId)).toEqual(['e', 'b', 'd', 'c'])
  expect(document?.books.every(({ lastOpenedAt }) => lastOpenedAt > ahead)).toBe(true)
  expect((await place.userRW.pouch.allDocs()).rows).toMatchObject([{ id: 'recentbook-ann' }])
})

test('of each kind an item can be removed by its own key', async () => {
  const place = createDocumentContextForTest()
  const compilation = { userPublication: { publicationType: 'Compilation', compilationId: 'x' } }
  expect(await remove(book('a'), place)).toBeUndefined()
  expect(await place.userRW.getAll()).toEqual([])
  const item = await update(compilation, place)
  expect(item).toEqual({ ...compilation.userPublication, lastOpenedAt: expect.any(Number) })
  await update(book('a'), place)
  await remove(book('a'), place)
  expect(await getRecentBooks(undefined, place)).toMatchObject({ books: [], compilations: [item] })
})

test('a document under another id moves to that of the owner, with entries from before', async () => {
  const place = createDocumentContextForTest()
  const old = { publicationId: 'a', type: 'Book', lastOpenedAt: 1, title: 'A' }
  await place.userRW.bulkDocs([{ _id: 'recentbook-old', ...{ books: [old, null, { type: 'Poster' }] } }])
  await update(book('b'), place)
  await expect.poll(() => place.userRW.getAll()).toHaveLength(1)
  expect(await place.userRW.get('recentbook-ann')).toMatchObject({
    books: [{ publicationId: 'b' }, { publicationId: 'a', publicationType: 'Book', lastOpenedAt: 1 }],
  })
})
