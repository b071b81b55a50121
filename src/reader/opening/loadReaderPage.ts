import type { RouteLocationNormalized } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { readLinkedPosition } from '@/reader/opening/linkParameters'
import type { OpenError } from '@/reader/opening/OpenError'
import type { RawOpenParameters } from '@/reader/opening/RawOpenParameters'
import { prepareReaderOpen, MAX_TEXT_WAIT_MS } from '@/reader/opening/openReader'
import { consumeOpenParameters, type ReaderRequest } from '@/reader/opening/readerNavigation'

/** Properties of the reader's page. */
export interface ReaderPageData {
  request: ReaderRequest
  /** The position in the URL with which the page was opened. Links that are clicked later are not included. */
  linkedPosition: RawOpenParameters
  errors: OpenError[]
  /** Set if the URL leads to a collection, which the reader cannot show. */
  collectionId?: string
}

const logger = getLogger('SlugPage')

/** Starts to open the publication of a route. Its text continues to load while the page is created. */
export async function loadReaderPage(store: AppStore, to: RouteLocationNormalized): Promise<ReaderPageData> {
  logger.info('Start load open params')
  // The previous page stays visible while the book opens. Usually that is so quick that the loader is not needed.
  const loaderTimer = setTimeout(() => void store.dispatch('ManagePopupStore/startLoader'), MAX_TEXT_WAIT_MS)
  const request = consumeOpenParameters(to)
  const linkedPosition = readLinkedPosition(to)
  const preparation = prepareReaderOpen(store, { ...request, ...linkedPosition })
  const { errors, collectionId } = await preparation.finally(() => clearTimeout(loaderTimer))
  const hasLeftReader = store.getters['ContextStore/appState'] !== RouteNames.PRESENT_PUBLICATION
  // The reader's page is then not created, so it cannot hide the loader.
  if (hasLeftReader) void store.dispatch('ManagePopupStore/finishLoader')
  return { request, linkedPosition, errors, collectionId }
}
