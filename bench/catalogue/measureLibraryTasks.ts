import { generateCatalogue } from '../../sample/library/generateCatalogue'
import { countLongTasks, type LongTasks } from '../support/countLongTasks'
import { recordJsonAndDatabaseTimes } from '../support/jsonAndDatabaseTimes'
import { createBenchStore } from './createBenchStore'
import { RestClient } from '@/data/RestClient'
import { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { PublicationsLoaderRemoteService } from '@/library/loading/PublicationsLoaderRemoteService'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'

const RECORDS = 5_000

export interface TaskFigures extends LongTasks {
  /** The number of requests for the whole catalogue. */
  requests: number
}

const libraryPage = { managePublicationsState: 'library' } as const
const searcher = new LibrarySearcher({ state: 'library', lang: 'en', term: 'lamp' })

let catalogueHash = ''
let catalogueJson = ''
let requests = 0

/** The responses of the server, by the action of the request. */
const responses: Record<string, () => unknown> = {
  libraryViewHash: () => ({ hash: catalogueHash }),
  studyGuidesView() {
    requests += 1
    return JSON.parse(catalogueJson)
  },
  librarySetSearch: () => [],
  getSuggestions: () => ({}),
}

function publishNewCatalogue(seed: number): void {
  catalogueHash = `${seed}`
  catalogueJson = JSON.stringify(generateCatalogue(RECORDS, seed))
}

async function measureTask(work: () => unknown): Promise<TaskFigures> {
  requests = 0
  const longTasks = await countLongTasks(work)
  return { ...longTasks, requests }
}

/**
 * Measures how long the library blocks the page when it loads the catalogue, checks for a new one, receives a new one,
 * and filters it. No server is needed: `responses` contains a random catalogue, which depends on the seed.
 */
export async function measureLibraryTasks(seed: number): Promise<Record<string, TaskFigures>> {
  recordJsonAndDatabaseTimes()
  publishNewCatalogue(seed)
  Object.assign(RestClient, {
    restRequest: async (_method: string, _controller: string, action: string) => ({
      data: responses[action]?.(),
    }),
  })
  await FeatureDetectorService.init()
  LibraryStoreService.setUserId('bench')
  await LibraryStoreService.init({ serverUrl: location.origin, mode: 'reader' })
  const store = createBenchStore()

  const start = await measureTask(() => store.dispatch('LibraryStore/initState', libraryPage))
  const refresh = await measureTask(() => store.dispatch('LibraryStore/actualizeStores'))
  publishNewCatalogue(seed + 1)
  const update = await measureTask(() => store.dispatch('LibraryStore/actualizeStores'))
  const filter = await measureTask(async () => {
    await store.dispatch('LibraryStore/applyLibraryFilter', searcher)
    return store.getters['LibraryStore/getFilteredLibrary']
  })
  const count = await measureTask(() => store.getters['LibraryStore/getFilterProps'](searcher))
  // Database operations run in order, so this also waits until the catalogue is stored for the next start.
  await PublicationsLoaderRemoteService.clearCacheData()
  return { start, refresh, update, filter, count }
}
