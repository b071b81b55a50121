import { beforeEach, expect, test, vi } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import { PwaService } from '@/platform/PwaService'
import { serviceWorker } from '@/platform/serviceWorker'

const post = vi.spyOn(serviceWorker, 'post')
const onControllerChange = vi.spyOn(serviceWorker, 'onControllerChange')

const createStore = (isOnline = true) =>
  createStoreForTest({
    ContextStore: {
      getters: { isOnline: () => isOnline, getClientReaderUrl: () => 'https://a.example/app/' },
    },
  })

beforeEach(() => {
  post.mockClear()
  onControllerChange.mockClear()
})

test('cachePage caches the search page, but not a book, and only while the application is online', () => {
  PwaService.cachePage({ route: { name: 'slug' }, store: createStore() })
  PwaService.cachePage({ route: { name: 'search' }, store: createStore(false) })
  expect(post).not.toHaveBeenCalled()
  PwaService.cachePage({ route: { name: 'search' }, store: createStore() })
  expect(post).toHaveBeenCalledExactlyOnceWith({
    type: 'CACHE_URLS',
    payload: { urlsToCache: ['https://a.example/app/search/'] },
  })
})

test('on the first visit, the page is cached when the service worker takes control', () => {
  const route = { name: 'about' }
  PwaService.cachePageOnServiceWorkerInstalled({ route, store: createStore(false) })
  expect(onControllerChange).not.toHaveBeenCalled()
  PwaService.cachePageOnServiceWorkerInstalled({ route, store: createStore() })
  expect(post).not.toHaveBeenCalled()
  navigator.serviceWorker.dispatchEvent(new Event('controllerchange'))
  expect(post).toHaveBeenCalledOnce()
})
