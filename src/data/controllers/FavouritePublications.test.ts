import { expect, test, vi } from 'vitest'
import { FavouritePublications } from '@/data/controllers/FavouritePublications'
import { openPlaceForTest } from '@/data/controllers/openPlaceForTest'

const { getFavouritePublications, addPublicationToFavourites, removePublicationFromFavourites } =
  FavouritePublications

test('favourites are added and removed, and a failure is one', async () => {
  const place = openPlaceForTest()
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
