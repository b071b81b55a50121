import type { AppMode } from '@/core/constants/application/AppModes'
import { getLogger } from '@/core/logging/Logger'
import { RestClient } from '@/data/RestClient'
import { groupByLanguage } from '@/library/loading/groupByLanguage'
import { markAsRemote } from '@/library/loading/markAsRemote'
import type { RemoteCache } from '@/library/loading/RemoteCache'
import type { RemoteLoader, RemoteRequest } from '@/library/loading/RemoteLoader'
import type { CatalogueData } from '@/library/loading/SourceData'
import type { RawPublication } from '@/library/records/PublicationFields'

interface Refusal {
  statusMessages?: { text?: { key?: string } }[]
}

const logger = getLogger('PublicationsLoaderRemoteService')

function logRefusal(response: Refusal | null): void {
  const text = JSON.stringify(response, null, 2)
  if (response?.statusMessages?.[0]?.text?.key === 'server.auth.userNotFound.error') {
    logger.warn(`Wrong runId: ${text}`)
  } else {
    logger.error(`get invalid library set response from remote : ${text}`)
  }
}

const toCatalogueData = (sets: RawPublication[]): CatalogueData => ({
  publicationsData: groupByLanguage(markAsRemote(sets)),
})

/** Loads the library sets: lists of publications that administrators have put together. */
export class LibrarySetsLoader implements RemoteLoader {
  readonly name = 'LibrarySet'
  readonly isOptional = true

  constructor(private readonly cache: RemoteCache) {}

  async load({ forceRemote, isOnline, mode }: RemoteRequest): Promise<CatalogueData> {
    const cachedData = forceRemote ? undefined : await this.loadCached()
    if (cachedData) return cachedData
    // Without a connection, missing sets must not make the whole load fail.
    return toCatalogueData(isOnline ? await this.fetchSets(mode) : [])
  }

  async loadCached(): Promise<CatalogueData | undefined> {
    const sets = await this.cache.read<RawPublication[]>('librarySetJson')
    return Array.isArray(sets) ? toCatalogueData(sets) : undefined
  }

  private async fetchSets(mode: AppMode): Promise<RawPublication[]> {
    const { data } = await RestClient.restRequest<RawPublication[] | Refusal | null>(
      'get',
      'LibrarySet',
      'librarySetSearch',
      { reqParams: { mode } },
    )
    if (Array.isArray(data)) {
      void this.cache.save({ librarySetJson: data })
      return data
    }
    // An error would only make the service repeat the load of the whole catalogue.
    logRefusal(data)
    return []
  }
}
