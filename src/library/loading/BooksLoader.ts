import { pickBy } from 'es-toolkit'
import { RestClient } from '@/data/RestClient'
import {
  checkLibraryView,
  fetchLibraryView,
  libraryQuery,
  type LibraryView,
} from '@/library/loading/fetchLibraryView'
import { markAsRemote } from '@/library/loading/markAsRemote'
import type { RemoteCache } from '@/library/loading/RemoteCache'
import type { RemoteLoader, RemoteRequest } from '@/library/loading/RemoteLoader'
import type { CatalogueData } from '@/library/loading/SourceData'
import type { PublicationsData } from '@/library/records/PublicationFields'

interface CachedLibrary {
  /** The server's hash for this version of the library. Empty if it is not known. */
  hash: string
  data: CatalogueData
}

function createCachedLibrary(hash: string, { libraryView, studyGuidesView }: LibraryView): CachedLibrary {
  const publicationsData = pickBy(libraryView, Array.isArray) as PublicationsData
  Object.values(publicationsData).forEach(markAsRemote)
  return { hash, data: { publicationsData, relatedStudyGuides: studyGuidesView } }
}

async function fetchLibraryHash(): Promise<string> {
  const { data } = await RestClient.restRequest<{ hash?: string } | null>(
    'get',
    'Publications',
    'libraryViewHash',
    libraryQuery,
  )
  return data?.hash ?? ''
}

/**
 * Loads the books and collections, which are called "the library" here. Its JSON has several megabytes, so it is only
 * downloaded again if its hash on the server has changed.
 */
export class BooksLoader implements RemoteLoader {
  readonly name = 'bookCollectionRequest'
  /** The last library that was downloaded or, before the first download, the one that the device has stored. */
  private cachedLibrary?: Promise<CachedLibrary | undefined>
  private pendingRefresh?: Promise<CatalogueData>

  constructor(private readonly cache: RemoteCache) {}

  async load({ forceRemote }: RemoteRequest): Promise<CatalogueData> {
    const cachedData = forceRemote ? undefined : await this.loadCached()
    if (cachedData) return cachedData
    // The application can request several parts of the catalogue at the same time. These requests share one download.
    this.pendingRefresh ??= this.refreshLibrary().finally(() => (this.pendingRefresh = undefined))
    return this.pendingRefresh
  }

  async loadCached(): Promise<CatalogueData | undefined> {
    return (await this.getCachedLibrary())?.data
  }

  private getCachedLibrary(): Promise<CachedLibrary | undefined> {
    this.cachedLibrary ??= this.readCachedLibrary()
    return this.cachedLibrary
  }

  private async readCachedLibrary(): Promise<CachedLibrary | undefined> {
    const [hash, view] = await Promise.all([
      this.cache.read<{ value: string }>('libraryHash'),
      this.cache.read<LibraryView>('libraryJson'),
    ])
    return checkLibraryView(view) ? createCachedLibrary(hash?.value ?? '', view) : undefined
  }

  private async refreshLibrary(): Promise<CatalogueData> {
    const cached = await this.getCachedLibrary()
    let hash = ''
    const hashRequest = fetchLibraryHash().then((response) => {
      hash = response
    })
    if (cached) {
      // The hash is requested before the library. If the library changes in between, the next refresh notices it.
      await hashRequest
      if (hash && hash === cached.hash) return cached.data
    } else {
      // The first download does not wait for the hash. If the hash arrives after the library, it can belong to a newer
      // version. It is then saved as an empty string, and the next refresh downloads the library again.
      hashRequest.catch(() => undefined)
    }
    const view = await fetchLibraryView()
    if (!view) return cached?.data ?? { publicationsData: {}, isIncomplete: true }
    const library = createCachedLibrary(hash, view)
    this.cachedLibrary = Promise.resolve(library)
    void this.cache.save({ libraryHash: { value: hash }, libraryJson: view })
    return library.data
  }
}
