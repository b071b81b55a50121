import { AssetsManager } from '@/assets/AssetsManager'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { PageDataStep } from '@/core/PageDataStep'
import type { AppStore, ReadStore } from '@/core/store'
import type { PublicationMeta } from '@/library/records/PublicationMeta'
import type { OpenError } from '@/reader/opening/OpenError'
import { prepareReaderOpen } from '@/reader/opening/openReader'
import { takeOpenParameters, type ReaderRequest } from '@/reader/opening/readerNavigation'

type HeadInfo = ReadStore['getters']['ContextStore/getBookPageEmptyHeadInfo']

export interface ReaderPageData {
  head: HeadInfo
  request: ReaderRequest
  bookMeta: PublicationMeta | null
  bookImageUrl: string
  errors: OpenError[]
}

const logger = getLogger('SlugPage')

async function readMeta(store: AppStore, publicationId: string): Promise<PublicationMeta | null> {
  if (!publicationId) return null
  try {
    return await store.dispatch('PublicationStore/readMeta', publicationId)
  } catch (error) {
    logger.warn("Can't load book meta", error)
    return null
  }
}

async function getHeadInfo(store: AppStore, meta: PublicationMeta | null): Promise<HeadInfo> {
  if (meta?.id) {
    return store.dispatch('ContextStore/getBookPageHeadInfo', { fileName: meta.id, ...meta })
  }
  logger.warn('No publicationId found')
  return store.getters['ContextStore/getBookPageEmptyHeadInfo']
}

const getCoverUrl = async (meta: PublicationMeta | null): Promise<string> =>
  meta && 'cover' in meta
    ? AssetsManager.buildBookCoverPath(meta.id, meta.cover, CoverSizes.LARGE, AssetSources.REMOTE)
    : ''

/** Opens the publication of the route and reads what the page's head says of it. */
export const loadReaderPage: PageDataStep = async (store, to): Promise<ReaderPageData> => {
  logger.info('Start load open params')
  // Until then the reader looks at the page before.
  void store.dispatch('ManagePopupStore/startLoader')
  const request = takeOpenParameters(to)
  const { errors } = await prepareReaderOpen(store, request)
  const bookMeta = await readMeta(store, store.getters['OpenParameterStore/getPublicationId'])
  const [head, bookImageUrl] = await Promise.all([getHeadInfo(store, bookMeta), getCoverUrl(bookMeta)])
  const isLeft = store.getters['ContextStore/appState'] !== RouteNames.PRESENT_PUBLICATION
  if (isLeft) void store.dispatch('ManagePopupStore/finishLoader')
  return { head, request, bookMeta, bookImageUrl, errors }
}
