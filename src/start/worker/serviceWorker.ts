/// <reference lib="webworker" />
import {
  addPlugins,
  getCacheKeyForURL,
  matchPrecache,
  precache,
  type PrecacheEntry,
} from 'workbox-precaching'
import { registerRoute } from 'workbox-routing'
import { CacheFirst } from 'workbox-strategies'
// The build replaces this file with the configuration of the deployment.
import { agent, artifactUrl, serverUrl } from '@/core/configuration/sampleDeployment.json'
import type { WorkerMessage } from '@/platform/serviceWorker'
import { createBuildFilePlugin } from '@/start/worker/buildFilePlugin'
import { createOfflineResponse } from '@/start/worker/createOfflineResponse'

declare const self: Omit<ServiceWorkerGlobalScope, '__WB_MANIFEST'> & { __WB_MANIFEST: PrecacheEntry[] }

const MAX_WAIT_MS = 5000
const INDEX_HTML = 'index.html'

const { scope } = self.registration
const buildFiles = self.__WB_MANIFEST
const FONT_CACHE = 'book-fonts'
const IMAGE_CACHE_PREFIX = 'used-'
/** The name of the cache for images that a page has loaded. Each build has its own. */
const imageCache = `${IMAGE_CACHE_PREFIX}${buildFiles.find(({ url }) => url === INDEX_HTML)?.revision}`

addPlugins([createBuildFilePlugin(buildFiles.map(({ url }) => url))])
// Caches the files of this build. They replace those of the old build when no tab uses it any more.
precache(buildFiles)

async function fetchWithTimeout(request: Request): Promise<Response> {
  const timeout = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('The server did not respond in time')), MAX_WAIT_MS),
  )
  return Promise.race([fetch(request), timeout])
}

/**
 * The URLs of the back end, whose responses are not cached here. A URL that contains the whole application is left
 * out, because otherwise nothing would be cached.
 */
const backEndUrls = [serverUrl, agent.url, artifactUrl]
  .map((url) => new URL(url, scope).href)
  .filter((url) => !scope.startsWith(url))

const isApplicationFile = ({ url: { href } }: { url: URL }): boolean =>
  href.startsWith(scope) && !backEndUrls.some((url) => href.startsWith(url))

registerRoute(
  ({ url, request }) => request.mode === 'navigate' && isApplicationFile({ url }),
  async ({ request }) => {
    try {
      const response = await fetchWithTimeout(request)
      // If the server is broken, the application opens as it does offline.
      if (response.status >= 500) throw new Error(`Status ${response.status}`)
      return response
    } catch {
      return createOfflineResponse(request.url, scope, () => matchPrecache(INDEX_HTML))
    }
  },
)

const isFont = (url: string): boolean => /\.(woff2?|[ot]tf)$/.test(url)

/** Fonts stay in the cache when a new build is installed, because downloaded books need them. */
const getCacheName = (url: string): string => (isFont(url) ? FONT_CACHE : imageCache)

const createCacheStrategy = (url: string): CacheFirst =>
  new CacheFirst({
    cacheName: getCacheName(url),
    // Browsers request fonts with the header "Origin", but `cacheFiles` requests them without it.
    matchOptions: { ignoreVary: true },
  })

registerRoute(isApplicationFile, async ({ request, event }) => {
  // The URL of an icon contains the name of the icon after "#", but the cache only knows the URL of the whole sprite.
  const cachedResponse = await matchPrecache(request.url.split('#', 1)[0] ?? '')
  if (cachedResponse) return cachedResponse
  // Fonts that are downloaded together with a book are requested with `fetch`, which sets no destination.
  const isCachedWhenUsed = ['image', 'font'].includes(request.destination) || isFont(request.url)
  return isCachedWhenUsed ? createCacheStrategy(request.url).handle({ request, event }) : fetch(request)
})

/** Caches the images and fonts that the first page has loaded before the service worker was installed. */
async function cacheFiles(urls: string[]): Promise<void> {
  const missingUrls = urls.filter(
    (url) => isApplicationFile({ url: new URL(url) }) && !getCacheKeyForURL(url),
  )
  await Promise.allSettled(missingUrls.map(async (url) => (await caches.open(getCacheName(url))).add(url)))
}

self.addEventListener('message', (event) => {
  const { type, payload } = event.data as WorkerMessage
  if (type === 'KEEP_FILES') event.waitUntil(cacheFiles(payload.addresses))
  if (type === 'REMOVE_CACHE_STORAGE_BY_CACHE_NAME') event.waitUntil(caches.delete(payload.cacheName))
  // The message "CACHE_URLS" needs no action. It names single pages, which are part of the build and already cached.
})

/** Deletes the images of older builds, and takes control of the pages that are open. */
async function activate(): Promise<void> {
  const oldImageCaches = (await caches.keys()).filter(
    (name) => name.startsWith(IMAGE_CACHE_PREFIX) && name !== imageCache,
  )
  await Promise.all(oldImageCaches.map((name) => caches.delete(name)))
  await self.clients.claim()
}

self.addEventListener('activate', (event) => event.waitUntil(activate()))
