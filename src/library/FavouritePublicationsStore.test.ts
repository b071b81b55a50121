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
const answer = (data: unknown, ok = true): ServiceResponse => ({ ok, status: 200, statusText: 'OK', data })
const kept = { id: 'b', type: 'Book', addedAt: 1 }

let store: RootStore
const userId = ref('guest')

const ids = () => store.getters['FavouritePublicationsStore/getFavoritesPublicationsIds']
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

test('a publication is a favourite once it is kept, until it is dropped', async () => {
  request.mockResolvedValueOnce(answer(null, false))
  await toggle('a')
  await expect.poll(() => request.mock.settledResults).toHaveLength(1)
  expect(ids()).toEqual([])
  request.mockResolvedValue(answer({}))
  await toggle('a')
  await expect.poll(ids).toEqual(['a'])
  expect(request).toHaveBeenLastCalledWith(
    'post',
    'FavouritePublications',
    'addPublicationToFavourites',
    expect.objectContaining({ id: 'a', type: 'Book' }),
  )
  await toggle('a')
  await expect.poll(ids).toEqual([])
  expect(request).toHaveBeenLastCalledWith(
    'post',
    'FavouritePublications',
    'removePublicationFromFavourites',
    'a',
  )
})

test('a filled document is taken as it is; without one the device is asked', async () => {
  const init = (favouritePubsMap?: Record<string, typeof kept>) =>
    store.dispatch('FavouritePublicationsStore/initFavouritePublications', { favouritePubsMap })
  await init({ b: kept })
  expect(request).not.toHaveBeenCalled()
  request.mockRejectedValueOnce(new Error('no answer'))
  await init({})
  expect(ids()).toEqual(['b'])
  request.mockResolvedValueOnce(answer({ favouritePubsMap: { c: { ...kept, id: 'c' } } }))
  await init()
  expect(ids()).toEqual(['c'])
})

test('late favourites of a guest do not replace those of the user who has signed in', async () => {
  const pending = PromiseUtils.createDeferred<ServiceResponse<never>>()
  request.mockReturnValueOnce(pending.promise)
  const loading = store.dispatch('FavouritePublicationsStore/initFavouritePublications')
  userId.value = 'ann'
  store.commit('FavouritePublicationsStore/setFavouritePublications', { b: kept })
  pending.resolve(answer({}) as ServiceResponse<never>)
  await loading
  expect(ids()).toEqual(['b'])
})
