import { generateCatalogue } from '../../sample/library/generateCatalogue'
import { countLongTasks, type LongTasks } from '../support/countLongTasks'
import { trackBrowserWork } from '../support/browserWork'
import { createBenchStore } from './createBenchStore'
import { RestClient } from '@/data/RestClient'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { PublicationsLoaderRemoteService } from '@/library/loading/PublicationsLoaderRemoteService'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

const RECORDS = 5_000

export interface Work extends LongTasks {
  /** The number of requests for the whole catalogue. */
  requests: number
}

const library = { managePublicationsState: 'library' } as const
const searcher = new LibrarySearcher({ state: 'library', lang: 'en', term: 'lamp' })

let hash = ''
let view = ''
let requests = 0

const responses: Record<string, () => unknown> = {
  libraryViewHash: () => ({ hash }),
  studyGuidesView() {
    requests += 1
    return JSON.parse(view)
  },
  librarySetSearch: () => [],
  getSuggestions: () => ({}),
}

function publish(seed: number): void {
  hash = `${seed}`
  view = JSON.stringify(generateCatalogue(RECORDS, seed))
}

async function measureTask(work: () => unknown): Promise<Work> {
  requests = 0
  const found = await countLongTasks(work)
  return { ...found, requests }
}

/**
 * Measures the start of the page, a refresh, an update of the catalogue, and the filter. The server has a random catalogue
 * that depends on the seed, and a new one for the update.
 */
export async function measureTasks(seed: number): Promise<Record<string, Work>> {
  trackBrowserWork()
  publish(seed)
  Object.assign(RestClient, {
    restRequest: async (_method: string, _controller: string, action: string) => ({
      data: responses[action]?.(),
    }),
  })
  await FeatureDetectorService.init()
  LibraryStoreService.setUserId('bench')
  await LibraryStoreService.init({ serverUrl: location.origin, mode: 'reader' })
  const store = createBenchStore()

  const start = await measureTask(() => store.dispatch('LibraryStore/initState', library))
  const refresh = await measureTask(() => store.dispatch('LibraryStore/actualizeStores'))
  publish(seed + 1)
  const update = await measureTask(() => store.dispatch('LibraryStore/actualizeStores'))
  const filter = await measureTask(async () => {
    await store.dispatch('LibraryStore/applyLibraryFilter', searcher)
    return store.getters['LibraryStore/getFilteredLibrary']
  })
  const count = await measureTask(() => store.getters['LibraryStore/getFilterProps'](searcher))
  // Waits until the cached copies for the next start have been written.
  await PublicationsLoaderRemoteService.clearCacheData()
  return { start, refresh, update, filter, count }
}
