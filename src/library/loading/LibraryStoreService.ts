import type { Context } from '@/core/configuration/Context'
import { AssetSources, type AssetSource } from '@/core/constants/files/AssetSources'
import { getLogger } from '@/core/logging/Logger'
import { RestClient } from '@/data/RestClient'
import { markAsRemote } from '@/library/loading/markAsRemote'
import { PublicationsLoaderFSService } from '@/library/loading/PublicationsLoaderFSService'
import { PublicationsLoaderRemoteService } from '@/library/loading/PublicationsLoaderRemoteService'
import { libraryQuery } from '@/library/loading/fetchLibraryView'
import type { CatalogueRequest, LoadErrorHandler, SourceData } from '@/library/loading/SourceData'
import type { PublicationsData } from '@/library/records/PublicationFields'
import type { PublicationTableName } from '@/library/records/PublicationTableNames'
import type { RelatedStudyGuide } from '@/library/records/RelatedStudyGuides'

interface LibraryRequest extends CatalogueRequest {
  errorHandler: (source: AssetSource) => LoadErrorHandler
}

export interface BookSearchResult {
  libraryData: PublicationsData
  booksCount: { totalBooksCount: number; audioBooksCount: number; textBooksCount: number }
  categories: string[]
}

export interface RemoteBookInfo {
  book: { id: string; name?: string; author?: string; yrnId?: string; publish?: object }
  defaultStudyGuideId?: string
  currentStudyGuideId?: string
  relatedStudyGuides?: RelatedStudyGuide[]
}

const logger = getLogger('LibraryStoreService')
const { savePublicationData, removePublicationById, removeTable } = PublicationsLoaderFSService

/** Loads and saves the data of the catalogue, on the device and on the server. */
export const LibraryStoreService = {
  async init(context: Pick<Context, 'serverUrl' | 'mode'>): Promise<void> {
    PublicationsLoaderRemoteService.init(context)
  },

  /** Switches to the tables of this user on the device. Can be called before `init`. */
  setUserId(userId: string): void {
    if (PublicationsLoaderFSService.setUserId(userId)) PublicationsLoaderRemoteService.clearUserResponses()
  },

  /** Returns two items: the data from the device, then the data from the server. */
  async loadStoreData({ errorHandler, ...request }: LibraryRequest): Promise<SourceData[]> {
    const [fs, remote] = await Promise.all([
      PublicationsLoaderFSService.getPublicationsData(request, errorHandler(AssetSources.FS)),
      PublicationsLoaderRemoteService.getPublicationsData(request, errorHandler(AssetSources.REMOTE)),
    ])
    return [
      { source: AssetSources.FS, ...fs },
      { source: AssetSources.REMOTE, ...remote },
    ]
  },

  // These functions change the tables on the device, which contain the records of downloaded publications.
  savePublicationData,
  removePublicationById,
  removeTable,
  /** Deletes all rows except those with the given ids, whatever their source is. */
  clearTable: (table: PublicationTableName, _source: AssetSource, ids: string[]): Promise<void> =>
    removeTable(table, ids),

  loadPublicationCategoryInfo: PublicationsLoaderRemoteService.loadPublicationCategoryInfo,

  async searchBooks(filters: object): Promise<Partial<BookSearchResult>> {
    const query = { ...filters, fileName: libraryQuery.fileName }
    const { data } = await RestClient.restRequest<Partial<BookSearchResult> | null>(
      'get',
      'Publications',
      'searchFilteredBooks',
      query,
    )
    Object.values(data?.libraryData ?? {}).forEach(markAsRemote)
    return data ?? {}
  },

  getRemoteBookInfo: async (id: string): Promise<RemoteBookInfo> =>
    (await RestClient.restRequest<RemoteBookInfo>('get', 'Publications', 'getBookInfo', { id })).data,

  /** Returns the ids in the server's order, or undefined if the request fails. */
  async getNewBookIds(): Promise<string[] | undefined> {
    try {
      const { data } = await RestClient.restRequest<string[]>('get', 'Publications', 'getNewBookIds')
      return Array.isArray(data) ? data : undefined
    } catch (error) {
      logger.error(`Loading the ids of the new books failed: ${error}`)
      return undefined
    }
  },
}
