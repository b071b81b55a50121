/// <reference lib="webworker" />
import { getCacheKeyForURL, matchPrecache, precache, type PrecacheEntry } from 'workbox-precaching'
import { registerRoute } from 'workbox-routing'
import { CacheFirst } from 'workbox-strategies'
import { agent, artifactUrl, serverUrl } from '@/core/configuration/sampleDeployment.json'
import type { WorkerMessage } from '@/platform/serviceWorker'
import { createOfflineResponse } from '@/start/worker/createOfflineResponse'

declare const self: Omit<ServiceWorkerGlobalScope, '__WB_MANIFEST'> & { __WB_MANIFEST: PrecacheEntry[] }

const PATIENCE = 5000
const HOST_PAGE = 'index.html'

const { scope } = self.registration
const files = self.__WB_MANIFEST
const FONTS = 'book-fonts'
const usedFilesName = `used-${files.find(({ url }) => url === HOST_PAGE)?.revision}`

/** The files of one build. They give way all at once, when no page shows the old build any more. */
precache(files)

async function fetchInTime(request: Request): Promise<Response> {
  const tooLate = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('No answer')), PATIENCE),
  )
  return Promise.race([fetch(request), tooLate])
}

/** It may lie beside the pages, or below them. */
const backEnd = [serverUrl, agent.url, artifactUrl]
  .map((address) => new URL(address, scope).href)
  .filter((address) => !scope.startsWith(address))

const isOwnFile = ({ url: { href } }: { url: URL }): boolean =>
  href.startsWith(scope) && !backEnd.some((address) => href.startsWith(address))

registerRoute(
  ({ url, request }) => request.mode === 'navigate' && isOwnFile({ url }),
  async ({ request }) => {
    try {
      const answer = await fetchInTime(request)
      // A server that is out of order is no better than none.
      if (answer.status >= 500) throw new Error(`Status ${answer.status}`)
      return answer
    } catch {
      return createOfflineResponse(request.url, scope, () => matchPrecache(HOST_PAGE))
    }
  },
)

const isFont = (address: string): boolean => /\.(woff2?|[ot]tf)$/.test(address)

/** A saved book and the controls around it keep their typefaces when a new build takes over. */
const getCacheName = (address: string): string => (isFont(address) ? FONTS : usedFilesName)

const usedFiles = (address: string): CacheFirst =>
  new CacheFirst({
    cacheName: getCacheName(address),
    // Fonts are asked for with an origin, and come without one from here.
    matchOptions: { ignoreVary: true },
  })

registerRoute(isOwnFile, async ({ request, event }) => {
  // An icon is asked for with its name in the sprite behind the hash.
  const kept = await matchPrecache(request.url.split('#', 1)[0] ?? '')
  if (kept) return kept
  // Fonts that are downloaded together with a book are requested with `fetch`, which sets no destination.
  const isKeptOnceUsed = ['image', 'font'].includes(request.destination) || isFont(request.url)
  return isKeptOnceUsed ? usedFiles(request.url).handle({ request, event }) : fetch(request)
})

/** The first page has fetched its pictures and fonts before there was a worker. */
async function keepFiles(addresses: string[]): Promise<void> {
  const wanted = addresses.filter(
    (address) => isOwnFile({ url: new URL(address) }) && !getCacheKeyForURL(address),
  )
  await Promise.allSettled(
    wanted.map(async (address) => (await caches.open(getCacheName(address))).add(address)),
  )
}

self.addEventListener('message', (event) => {
  const { type, payload } = event.data as WorkerMessage
  if (type === 'KEEP_FILES') event.waitUntil(keepFiles(payload.addresses))
  if (type === 'REMOVE_CACHE_STORAGE_BY_CACHE_NAME') event.waitUntil(caches.delete(payload.cacheName))
  // "CACHE_URLS" asks for pages, and all of them are kept with the application.
})

async function takeOver(): Promise<void> {
  const names = (await caches.keys()).filter((name) => name.startsWith('used-') && name !== usedFilesName)
  await Promise.all(names.map((name) => caches.delete(name)))
  await self.clients.claim()
}

self.addEventListener('activate', (event) => event.waitUntil(takeOver()))
