import { generateCatalogue } from '../../sample/library/generateCatalogue'
import { countLongTasks, type LongTasks } from '../support/countLongTasks'
import { watchBrowserWork } from '../support/browserWork'
import { createBenchStore } from './createBenchStore'
import { RestClient } from '@/data/RestClient'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { PublicationsLoaderRemoteService } from '@/library/loading/PublicationsLoaderRemoteService'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

const RECORDS = 5_000

export interface Work extends LongTasks {
  /** For the whole library. */
  requests: number
}

const library = { managePublicationsState: 'library' } as const
const searcher = new LibrarySearcher({ state: 'library', lang: 'en', term: 'lamp' })

let hash = ''
let view = ''
let requests = 0

const answers: Record<string, () => unknown> = {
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

async function watch(work: () => unknown): Promise<Work> {
  requests = 0
  const found = await countLongTasks(work)
  return { ...found, requests }
}

/** A start of the page and what follows; the library of the server is that of the seed, later of the next one. */
export async function measureTasks(seed: number): Promise<Record<string, Work>> {
  watchBrowserWork()
  publish(seed)
  Object.assign(RestClient, {
    restRequest: async (_method: string, _controller: string, action: string) => ({
      data: answers[action]?.(),
    }),
  })
  await FeatureDetectorService.init()
  LibraryStoreService.setUserId('bench')
  await LibraryStoreService.init({ serverUrl: location.origin, mode: 'reader' })
  const store = createBenchStore()

  const start = await watch(() => store.dispatch('LibraryStore/initState', library))
  const refresh = await watch(() => store.dispatch('LibraryStore/actualizeStores'))
  publish(seed + 1)
  const renewal = await watch(() => store.dispatch('LibraryStore/actualizeStores'))
  const filter = await watch(async () => {
    await store.dispatch('LibraryStore/applyLibraryFilter', searcher)
    return store.getters['LibraryStore/getFilteredLibrary']
  })
  const count = await watch(() => store.getters['LibraryStore/getFilterProps'](searcher))
  // Waits its turn behind the copies that are still being written for the next start.
  await PublicationsLoaderRemoteService.clearCacheData()
  return { start, refresh, renewal, filter, count }
}
