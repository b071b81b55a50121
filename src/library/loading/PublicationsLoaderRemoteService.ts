import { isNull, omitBy, uniq } from 'es-toolkit'
import type { Context } from '@/core/configuration/Context'
import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { RestClient } from '@/data/RestClient'
import { BooksLoader } from '@/library/loading/BooksLoader'
import type { CategoryInfo } from '@/library/loading/CategoryInfo'
import { compilationsLoader } from '@/library/loading/compilationsLoader'
import { mergeCatalogueData } from '@/library/loading/mergeCatalogueData'
import { LibrarySetsLoader } from '@/library/loading/LibrarySetsLoader'
import { RemoteCache } from '@/library/loading/RemoteCache'
import type { RemoteLoader, RemoteRequest } from '@/library/loading/RemoteLoader'
import { retryDelayMs } from '@/library/loading/retryDelayMs'
import type {
  CatalogueData,
  CatalogueRequest,
  LoadErrorHandler,
  SourceData,
} from '@/library/loading/SourceData'
import { studyMaterialsLoader } from '@/library/loading/studyMaterialsLoader'
import { SuggestionsLoader } from '@/library/loading/SuggestionsLoader'
import type { CataloguedType } from '@/library/records/PublicationTableNames'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type RemoteResponse = Partial<CatalogueData>
type ResponseMap = Map<RemoteLoader, RemoteResponse>
type RemoteData = Omit<SourceData, 'source'>

const MAX_ATTEMPTS = 5

const logger = getLogger('PublicationsLoaderRemoteService')

function logFailure(error: unknown, { publicationsTypes, forceRemote }: CatalogueRequest): void {
  if (isNetworkError(error)) logger.warn(`Network error: ${error}`)
  else {
    logger.error(
      `get error on load publications types: ${publicationsTypes} with forceRemote: ${forceRemote} from remote error: ${error}`,
    )
  }
}

/** Creates `PublicationsLoaderRemoteService`. Tests create their own, which start without responses in memory. */
export function createRemoteCatalogueService() {
  const cache = new RemoteCache()
  const booksLoader = new BooksLoader(cache)
  const loadersByType: Partial<Record<CataloguedType, RemoteLoader>> = {
    Book: booksLoader,
    Collection: booksLoader,
    StudyGuide: studyMaterialsLoader,
    StudyCourse: studyMaterialsLoader,
    LibrarySet: new LibrarySetsLoader(cache),
    Compilation: compilationsLoader,
    SuggestedBook: new SuggestionsLoader(cache),
  }
  let mode: AppMode = AppModes.READER
  /**
   * The last response that each loader has received for the current user. When the user changes, a new map replaces
   * this one. A request that is still running adds its response to the old map, so the next user does not get it.
   */
  let userResponses: ResponseMap = new Map()

  /** Returns the response from the cache on the device or, for loaders without `loadCached`, from memory. */
  const findLastResponse = async (
    loader: RemoteLoader,
    responses: ResponseMap,
  ): Promise<RemoteResponse | undefined> => (await loader.loadCached?.()) ?? responses.get(loader)

  /** Loads the data and stores it in `responses`. If an optional loader fails, returns its last response. */
  async function runLoader(
    loader: RemoteLoader,
    request: RemoteRequest,
    responses: ResponseMap,
  ): Promise<RemoteResponse> {
    try {
      const response = await loader.load(request)
      if (!response.isIncomplete) responses.set(loader, response)
      return response
    } catch (error) {
      if (!loader.isOptional) throw error
      logger.warn(`${loader.name} failed with error: ${error}`)
      return (await findLastResponse(loader, responses)) ?? {}
    }
  }

  /**
   * Runs the loaders. If one that is not optional fails, waits and runs all of them again. After a network error, there
   * are no further attempts: the catalogue is loaded again when `OnlineStatusMonitor` notifies its listeners.
   */
  async function loadWithRetries(
    request: CatalogueRequest,
    loaders: RemoteLoader[],
    responses: ResponseMap,
    attemptsLeft = MAX_ATTEMPTS,
  ): Promise<RemoteResponse[]> {
    const isOnline = OnlineStatusMonitor.checkIsOnline()
    const remoteRequest = { ...request, mode, isOnline, forceRemote: isOnline && request.forceRemote }
    try {
      return await Promise.all(loaders.map((loader) => runLoader(loader, remoteRequest, responses)))
    } catch (error) {
      logFailure(error, request)
      request.onFailedAttempt?.()
      if (!isOnline || isNetworkError(error)) throw error
      // Also waits after the last attempt, before the caller receives the error.
      await PromiseUtils.wait(retryDelayMs)
      if (attemptsLeft === 1) throw error
      logger.warn(`Start retry load publications retry:${attemptsLeft - 1}`)
      return loadWithRetries(request, loaders, responses, attemptsLeft - 1)
    }
  }

  return {
    init(context: Pick<Context, 'serverUrl' | 'mode'>): void {
      mode = context.mode
      cache.open(context.serverUrl)
    },

    async getPublicationsData(
      request: CatalogueRequest,
      errorHandler: LoadErrorHandler,
    ): Promise<RemoteData> {
      const loaders = uniq(request.publicationsTypes.flatMap((type) => loadersByType[type] ?? []))
      const responses = userResponses
      try {
        return mergeCatalogueData(await loadWithRetries(request, loaders, responses))
      } catch (error) {
        const lastResponses = await Promise.all(loaders.map((loader) => findLastResponse(loader, responses)))
        const isIncomplete = lastResponses.includes(undefined)
        // After a network error, the next refresh tries again, so users need not know of it while nothing is missing.
        if (isIncomplete || !isNetworkError(error)) errorHandler(error, 'LibraryStore.RemoteBooks.notFound')
        return { ...mergeCatalogueData(lastResponses.map((response) => response ?? {})), isIncomplete }
      }
    },

    async loadPublicationCategoryInfo(): Promise<CategoryInfo[]> {
      try {
        const { data } = await RestClient.restRequest<{ categoryInfo?: (CategoryInfo | null)[] } | null>(
          'get',
          'Publications',
          'categoryInfo',
        )
        // Some servers send null for a missing text or list.
        const categoryInfo = (data?.categoryInfo ?? [])
          .filter((info) => info?.category)
          .map((info) => omitBy({ ...info }, isNull) as unknown as CategoryInfo)
        void cache.save({ categoryInfo })
        return categoryInfo
      } catch (error) {
        logger.error(`Get error on load category info load local data error: ${error}`)
        const cached = await cache.read<CategoryInfo[]>('categoryInfo')
        if (!cached) throw error
        // The copy does not have the property `id`, which the cache has added.
        return [...cached]
      }
    },

    /** Forgets the responses in memory, so that the next user does not see suggestions and compilations of this one. */
    clearUserResponses(): void {
      userResponses = new Map()
    },

    /** Like `clearUserResponses`, but also deletes the suggestions that are cached on the device. */
    async clearCacheData(): Promise<void> {
      userResponses = new Map()
      await cache.remove('suggestedBookJson')
    },
  }
}

/** Loads the catalogue from the server. If a request keeps failing, returns the last response to it. */
export const PublicationsLoaderRemoteService = createRemoteCatalogueService()
