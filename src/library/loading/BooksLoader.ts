import { pickBy } from 'es-toolkit'
import { RestClient } from '@/data/RestClient'
import { markAsRemote } from '@/library/loading/markAsRemote'
import type { RemoteCache } from '@/library/loading/RemoteCache'
import type { RemoteLoader, RemoteRequest } from '@/library/loading/RemoteLoader'
import {
  checkLibraryView,
  libraryQuery,
  fetchLibraryView,
  type LibraryView,
} from '@/library/loading/fetchLibraryView'
import type { CatalogueData } from '@/library/loading/SourceData'
import type { PublicationsData } from '@/library/records/PublicationFields'

interface HeldView {
  /** The server's name for this state of its library. */
  hash: string
  data: CatalogueData
}

function holdView(hash: string, { libraryView, studyGuidesView }: LibraryView): HeldView {
  const publicationsData = pickBy(libraryView, Array.isArray) as PublicationsData
  Object.values(publicationsData).forEach(markAsRemote)
  return { hash, data: { publicationsData, relatedStudyGuides: studyGuidesView } }
}

async function requestHash(): Promise<string> {
  const { data } = await RestClient.restRequest<{ hash?: string } | null>(
    'get',
    'Publications',
    'libraryViewHash',
    libraryQuery,
  )
  return data?.hash ?? ''
}

/** Books and collections: megabytes, which are downloaded only when the server's hash says so. */
export class BooksLoader implements RemoteLoader {
  readonly name = 'bookCollectionRequest'
  private held?: Promise<HeldView | undefined>
  private refreshing?: Promise<CatalogueData>

  constructor(private readonly cache: RemoteCache) {}

  async load({ forceRemote }: RemoteRequest): Promise<CatalogueData> {
    const recalled = forceRemote ? undefined : await this.loadCached()
    if (recalled) return recalled
    // Several views of the library are refreshed at the same time.
    this.refreshing ??= this.refresh().finally(() => (this.refreshing = undefined))
    return this.refreshing
  }

  async loadCached(): Promise<CatalogueData | undefined> {
    return (await this.getHeld())?.data
  }

  private getHeld(): Promise<HeldView | undefined> {
    this.held ??= this.readRows()
    return this.held
  }

  private async readRows(): Promise<HeldView | undefined> {
    const [hash, view] = await Promise.all([
      this.cache.read<{ value: string }>('libraryHash'),
      this.cache.read<LibraryView>('libraryJson'),
    ])
    return checkLibraryView(view) ? holdView(hash?.value ?? '', view) : undefined
  }

  private async refresh(): Promise<CatalogueData> {
    const held = await this.getHeld()
    let hash = ''
    const naming = requestHash().then((answer) => void (hash = answer))
    // Asked first: a change that comes in between is then found by the next refresh.
    if (held) await naming
    // Whoever has no library yet waits for no name; one that comes after the library may be that of a newer one.
    else naming.catch(() => undefined)
    if (held && hash && hash === held.hash) return held.data
    const view = await fetchLibraryView()
    if (!view) return held?.data ?? { publicationsData: {}, isIncomplete: true }
    const loaded = holdView(hash, view)
    this.held = Promise.resolve(loaded)
    void this.cache.save({ libraryHash: { value: hash }, libraryJson: view })
    return loaded.data
  }
}
