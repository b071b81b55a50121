/*
 * Runs the favourites handlers on the databases of a test context, whose owner is `ann`. The first
 * test uses one context for overlapping edits and failing reads. The second uses two contexts as
 * two devices that never see each other's writes, and joins their documents with `mergeDocuments`
 * to check what a sync would give.
 */
import { expect, test, vi } from 'vitest'
import { FavouritePublications } from '@/data/controllers/FavouritePublications'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'
import { documentIds } from '@/data/documents/documentIds'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import type { FavouritePublicationsDocument } from '@/data/documents/UserDocuments'

const { getFavouritePublications, addPublicationToFavourites, removePublicationFromFavourites } =
  FavouritePublications

test('favourites can be added and removed, and database errors reject the request', async () => {
  const context = createDocumentContextForTest()
  const { userRW } = context
  // `createdAt` can be any number, because an empty record gets the current time at each read.
  const emptyRecord = { type: 'FavouritePublications', userId: 'ann', createdAt: expect.any(Number) }
  expect(await getFavouritePublications(undefined, context)).toEqual({ ...emptyRecord, favouritePubsMap: {} })

  // `b` has no `addedAt`, so the handler has to choose a time itself.
  const [a, b] = [
    { id: 'a', type: 'Book', addedAt: 5 },
    { id: 'b', type: 'Compilation' },
  ]
  await Promise.all([a, b].map((item) => addPublicationToFavourites(item, context)))
  // At the same time, as in two tabs.
  const results = await Promise.all([
    addPublicationToFavourites({ ...a, addedAt: 9 }, context),
    removePublicationFromFavourites('b', context),
  ])
  expect(results).toMatchObject([{ ok: true }, { ok: true }])
  // `a` was never removed, so its requested time stays: the larger of 9 and 0 + 1.
  const favourites = { ...emptyRecord, favouritePubsMap: { a: { ...a, addedAt: 9 } } }
  expect(await getFavouritePublications(undefined, context)).toEqual(favourites)

  // A failed read must reach the caller. An empty record instead would look as if the user had no
  // favourites.
  vi.spyOn(userRW, 'get').mockRejectedValue(Object.assign(new Error('broken'), { status: 500 }))
  await expect(removePublicationFromFavourites('a', context)).rejects.toThrow('broken')
  await expect(getFavouritePublications(undefined, context)).rejects.toThrow('broken')
})

test('a favourite that was removed on one device is not restored by another, and can be added again', async () => {
  const [ownContext, otherContext] = [createDocumentContextForTest(), createDocumentContextForTest()]
  // Reads the stored documents directly, because `getFavouritePublications` leaves out
  // `removedAt`.
  const readDocuments = () =>
    Promise.all(
      [ownContext, otherContext].map(({ userRW }) =>
        userRW.get<FavouritePublicationsDocument>(documentIds.favouritePublications('ann')),
      ),
    )
  const listMerged = async () => {
    const [own, other] = await readDocuments()
    return own && other && Object.keys(mergeDocuments(own, other).favouritePubsMap)
  }
  const added = { id: 'a', type: 'Book', addedAt: Date.now() }
  await Promise.all([ownContext, otherContext].map((context) => addPublicationToFavourites(added, context)))
  await removePublicationFromFavourites('a', ownContext)
  // This device still has `a` in its own document when it adds `b`.
  await addPublicationToFavourites({ id: 'b', type: 'Book' }, otherContext)
  expect(await listMerged()).toEqual(['b'])

  // Sends the old time again. The handler raises it above the removal: if that was at 1000, the
  // new time is at least 1001.
  await addPublicationToFavourites(added, ownContext)
  expect((await listMerged())?.sort()).toEqual(['a', 'b'])
})
