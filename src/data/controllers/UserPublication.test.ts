/*
 * Checks the lists of recent items through `update`, `remove` and `getRecentBooks`: their order
 * and length, simultaneous changes, and the move from an older document id.
 */
import { expect, test } from 'vitest'
import { UserPublication } from '@/data/controllers/UserPublication'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'

const { getRecentBooks, update, remove } = UserPublication
const book = (publicationId: string) => ({ userPublication: { publicationType: 'Book', publicationId } })

test('the last four opened books are listed, newest first, even if the clock of another device is ahead', async () => {
  const context = createDocumentContextForTest()
  // Ten minutes ahead of the local clock, in ms.
  const futureTime = Date.now() + 600000
  const first = { userPublication: { ...book('a').userPublication, lastOpenedAt: futureTime } }
  expect(await update(first, context)).toEqual({
    publicationId: 'a',
    lastOpenedAt: futureTime,
    publicationType: 'Book',
  })
  // Opening `b` again moves it to the front instead of listing it twice. The order is then e, b,
  // d, c, a, and the limit of four drops `a`.
  for (const id of ['b', 'c', 'd', 'b', 'e']) await update(book(id), context)
  const document = await getRecentBooks(undefined, context)
  expect(document?.books.map(({ publicationId }) => publicationId)).toEqual(['e', 'b', 'd', 'c'])
  // Each new time is set after the latest stored one, so it exceeds `futureTime` although the
  // local clock is behind.
  expect(document?.books.every(({ lastOpenedAt }) => lastOpenedAt > futureTime)).toBe(true)
  expect((await context.userRW.pouch.allDocs()).rows).toMatchObject([{ id: 'recentbook-ann' }])
})

test('removing a book leaves recent compilations unchanged', async () => {
  const context = createDocumentContextForTest()
  const compilation = { userPublication: { publicationType: 'Compilation', compilationId: 'x' } }
  // With nothing stored, `remove` returns undefined and must not create a document.
  expect(await remove(book('a'), context)).toBeUndefined()
  expect(await context.userRW.getAll()).toEqual([])
  // At the same time, as in two tabs.
  const [item] = await Promise.all([update(compilation, context), update(book('a'), context)])
  expect(item).toEqual({ ...compilation.userPublication, lastOpenedAt: expect.any(Number) })
  // Whichever change is saved first, only `b` may remain.
  await Promise.all([remove(book('a'), context), update(book('b'), context)])
  const books = [{ publicationId: 'b' }]
  expect(await getRecentBooks(undefined, context)).toMatchObject({ books, compilations: [item] })
})

test('recent items that are stored under an older id are moved to the id of the owner', async () => {
  const context = createDocumentContextForTest()
  const old = { publicationId: 'a', type: 'Book', lastOpenedAt: 1, title: 'A' }
  // The old entry has its type in `type` instead of `publicationType` and is converted. The null
  // and the unknown type are dropped.
  await context.userRW.bulkDocs([{ _id: 'recentbook-old', ...{ books: [old, null, { type: 'Poster' }] } }])
  await update(book('b'), context)
  // `update` does not wait for the deletion of the old document, so the test has to poll.
  await expect.poll(() => context.userRW.getAll()).toHaveLength(1)
  expect(await context.userRW.get('recentbook-ann')).toMatchObject({
    books: [{ publicationId: 'b' }, { publicationId: 'a', publicationType: 'Book', lastOpenedAt: 1 }],
  })
})
