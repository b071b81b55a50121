import { beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { ServiceResponse } from '@/data/ServiceResponse'
import { RequestService } from '@/data/RequestService'
import { FavouritePublicationsStore } from '@/library/FavouritePublicationsStore'
import { BookRecord } from '@/library/records/BookRecord'

const request = vi.spyOn(RequestService, 'request')
const createResponse = (data: unknown, ok = true): ServiceResponse => ({
  ok,
  status: 200,
  statusText: 'OK',
  data,
})
const favourite = { id: 'b', type: 'Book', addedAt: 1 }

let store: RootStore
const userId = ref('guest')

const getFavouriteIds = () => store.getters['FavouritePublicationsStore/getFavoritesPublicationsIds']
const toggle = (id: string) => store.dispatch('FavouritePublicationsStore/toggleFavourites', id)

beforeEach(() => {
  request.mockReset()
  const findBook = (id: string) => new BookRecord({ id, name: id })
  store = createStoreForTest({
    FavouritePublicationsStore,
    LibraryStore: { getters: { getPublicationById: () => findBook } },
    UserStore: { getters: { getUserId: () => userId.value, isAuthenticated: () => true } },
  })
})

test('adding or removing a favourite changes the list only if the change has been saved', async () => {
  request.mockResolvedValueOnce(createResponse(null, false))
  await toggle('a')
  await expect.poll(() => request.mock.settledResults).toHaveLength(1)
  expect(getFavouriteIds()).toEqual([])
  request.mockResolvedValue(createResponse({}))
  await toggle('a')
  await expect.poll(getFavouriteIds).toEqual(['a'])
  expect(request).toHaveBeenLastCalledWith(
    'post',
    'FavouritePublications',
    'addPublicationToFavourites',
    expect.objectContaining({ id: 'a', type: 'Book' }),
  )
  request.mockResolvedValueOnce(createResponse(null, false))
  await toggle('a')
  await expect.poll(() => request.mock.settledResults).toHaveLength(3)
  expect(getFavouriteIds()).toEqual(['a'])
  await toggle('a')
  await expect.poll(getFavouriteIds).toEqual([])
  expect(request).toHaveBeenLastCalledWith(
    'post',
    'FavouritePublications',
    'removePublicationFromFavourites',
    'a',
  )
})

test('favourites come from the given document or, if it contains none, are loaded from the device', async () => {
  const init = (favouritePubsMap?: Record<string, typeof favourite>) =>
    store.dispatch('FavouritePublicationsStore/initFavouritePublications', { favouritePubsMap })
  await init({ b: favourite })
  expect(request).not.toHaveBeenCalled()
  request.mockRejectedValueOnce(new Error('no response'))
  await init({})
  expect(getFavouriteIds()).toEqual(['b'])
  request.mockResolvedValueOnce(createResponse({ favouritePubsMap: { c: { ...favourite, id: 'c' } } }))
  await init()
  expect(getFavouriteIds()).toEqual(['c'])
})

test("a guest's favourites that load after a sign-in do not replace those of the user", async () => {
  const pending = PromiseUtils.createDeferred<ServiceResponse<never>>()
  request.mockReturnValueOnce(pending.promise)
  const loading = store.dispatch('FavouritePublicationsStore/initFavouritePublications')
  userId.value = 'ann'
  store.commit('FavouritePublicationsStore/setFavouritePublications', { b: favourite })
  pending.resolve(createResponse({}) as ServiceResponse<never>)
  await loading
  expect(getFavouriteIds()).toEqual(['b'])
})
