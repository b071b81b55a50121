import { uniq } from 'es-toolkit'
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
import type { RemoteLoader } from '@/library/loading/RemoteLoader'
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

type Answer = Partial<CatalogueData>
type RemoteData = Omit<SourceData, 'source'>

const LOAD_TRIES = 5

const logger = getLogger('PublicationsLoaderRemoteService')

function logFailure(error: unknown, { publicationsTypes, forceRemote }: CatalogueRequest): void {
  if (isNetworkError(error)) logger.warn(`Network error: ${error}`)
  else {
    logger.error(
      `get error on load publications types: ${publicationsTypes} with forceRemote: ${forceRemote} from remote error: ${error}`,
    )
  }
}

export function createRemoteCatalogueService() {
  const cache = new RemoteCache()
  const bookCollectionKind = new BooksLoader(cache)
  const kinds: Partial<Record<CataloguedType, RemoteLoader>> = {
    Book: bookCollectionKind,
    Collection: bookCollectionKind,
    StudyGuide: studyMaterialsLoader,
    StudyCourse: studyMaterialsLoader,
    LibrarySet: new LibrarySetsLoader(cache),
    Compilation: compilationsLoader,
    SuggestedBook: new SuggestionsLoader(cache),
  }
  let mode: AppMode = AppModes.READER
  /** The last answers for the present user. */
  let userAnswers = new Map<RemoteLoader, Answer>()

  const recall = async (kind: RemoteLoader, answers: typeof userAnswers): Promise<Answer | undefined> =>
    (await kind.loadCached?.()) ?? answers.get(kind)

  async function load(request: CatalogueRequest, needed: RemoteLoader[], tries: number): Promise<Answer[]> {
    const isOnline = OnlineStatusMonitor.checkIsOnline()
    const remoteRequest = { ...request, mode, isOnline, forceRemote: isOnline && request.forceRemote }
    const answers = userAnswers
    const loadKind = async (kind: RemoteLoader): Promise<Answer> => {
      try {
        const answer = await kind.load(remoteRequest)
        if (!answer.isIncomplete) answers.set(kind, answer)
        return answer
      } catch (error) {
        if (!kind.isOptional) throw error
        logger.warn(`${kind.name} failed with error: ${error}`)
        return (await recall(kind, answers)) ?? {}
      }
    }
    try {
      return await Promise.all(needed.map(loadKind))
    } catch (error) {
      logFailure(error, request)
      request.onFailedAttempt?.()
      // The catalogue is loaded again when the network returns.
      if (!isOnline) throw error
      await PromiseUtils.wait(retryDelayMs)
      if (tries === 1) throw error
      logger.warn(`Start retry load publications retry:${tries - 1}`)
      return load(request, needed, tries - 1)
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
      const needed = uniq(request.publicationsTypes.flatMap((type) => kinds[type] ?? []))
      const answers = userAnswers
      try {
        return mergeCatalogueData(await load(request, needed, LOAD_TRIES))
      } catch (error) {
        errorHandler(error, 'LibraryStore.RemoteBooks.notFound')
        const recalled = await Promise.all(needed.map((kind) => recall(kind, answers)))
        const isIncomplete = recalled.includes(undefined)
        return { ...mergeCatalogueData(recalled.map((answer) => answer ?? {})), isIncomplete }
      }
    },

    async loadPublicationCategoryInfo(): Promise<CategoryInfo[]> {
      try {
        const { data } = await RestClient.restRequest<{ categoryInfo?: CategoryInfo[] } | null>(
          'get',
          'Publications',
          'categoryInfo',
        )
        const categoryInfo = data?.categoryInfo ?? []
        void cache.save({ categoryInfo })
        return categoryInfo
      } catch (error) {
        logger.error(`Get error on load category info load local data error: ${error}`)
        const cached = await cache.read<CategoryInfo[]>('categoryInfo')
        if (!cached) throw error
        return [...cached]
      }
    },

    /** The next user must not be shown what was this one's. */
    clearUserResponses(): void {
      userAnswers = new Map()
    },

    async clearCacheData(): Promise<void> {
      userAnswers = new Map()
      await cache.remove('suggestedBookJson')
    },
  }
}

/** The server's catalogue, with the last answers kept on the device. */
export const PublicationsLoaderRemoteService = createRemoteCatalogueService()
