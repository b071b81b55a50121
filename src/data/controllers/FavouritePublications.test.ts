import { expect, test, vi } from 'vitest'
import { FavouritePublications } from '@/data/controllers/FavouritePublications'
import { createDocumentContextForTest } from '@/data/controllers/createDocumentContextForTest'
import { documentIds } from '@/data/documents/documentIds'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import type { FavouritePublicationsDocument } from '@/data/documents/UserDocuments'

const { getFavouritePublications, addPublicationToFavourites, removePublicationFromFavourites } =
  FavouritePublications

test('favourites are added and removed, and a failure is one', async () => {
  const place = createDocumentContextForTest()
  const { userRW } = place
  const fresh = { type: 'FavouritePublications', userId: 'ann', createdAt: expect.any(Number) }
  expect(await getFavouritePublications(undefined, place)).toEqual({ ...fresh, favouritePubsMap: {} })

  const [a, b] = [
    { id: 'a', type: 'Book', addedAt: 5 },
    { id: 'b', type: 'Compilation' },
  ]
  await Promise.all([a, b].map((item) => addPublicationToFavourites(item, place)))
  expect(await addPublicationToFavourites({ ...a, addedAt: 9 }, place)).toMatchObject({ ok: true })
  await removePublicationFromFavourites('b', place)
  const favourites = { ...fresh, favouritePubsMap: { a: { ...a, addedAt: 9 } } }
  expect(await getFavouritePublications(undefined, place)).toEqual(favourites)

  vi.spyOn(userRW, 'get').mockRejectedValue(Object.assign(new Error('broken'), { status: 500 }))
  await expect(removePublicationFromFavourites('a', place)).rejects.toThrow('broken')
  await expect(getFavouritePublications(undefined, place)).rejects.toThrow('broken')
})

test('what one device takes out comes back from no other, and can be added again', async () => {
  const [one, two] = [createDocumentContextForTest(), createDocumentContextForTest()]
  const read = () =>
    Promise.all(
      [one, two].map(({ userRW }) =>
        userRW.get<FavouritePublicationsDocument>(documentIds.favouritePublications('ann')),
      ),
    )
  const listJoined = async () => {
    const [mine, other] = await read()
    return mine && other && Object.keys(mergeDocuments(mine, other).favouritePubsMap)
  }
  const added = { id: 'a', type: 'Book', addedAt: Date.now() }
  await Promise.all([one, two].map((place) => addPublicationToFavourites(added, place)))
  await removePublicationFromFavourites('a', one)
  await addPublicationToFavourites({ id: 'b', type: 'Book' }, two)
  expect(await listJoined()).toEqual(['b'])

  await addPublicationToFavourites(added, one)
  expect((await listJoined())?.sort()).toEqual(['a', 'b'])
})
