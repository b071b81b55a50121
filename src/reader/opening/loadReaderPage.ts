import type { RouteLocationNormalized } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { readLinkedPosition } from '@/reader/opening/linkParameters'
import type { OpenError } from '@/reader/opening/OpenError'
import type { RawOpenParameters } from '@/reader/opening/OpenParameterStore'
import { prepareReaderOpen, MAX_TEXT_WAIT_MS } from '@/reader/opening/openReader'
import { consumeOpenParameters, type ReaderRequest } from '@/reader/opening/readerNavigation'

export interface ReaderPageData {
  request: ReaderRequest
  /** From the address; a link that is followed later brings another one. */
  linkedPosition: RawOpenParameters
  errors: OpenError[]
  /** What the address names is a collection. */
  collectionId?: string
}

const logger = getLogger('SlugPage')

/** Begins to open the publication of the route; it is read on while its page is built. */
export async function loadReaderPage(store: AppStore, to: RouteLocationNormalized): Promise<ReaderPageData> {
  logger.info('Start load open params')
  // Until then the reader looks at the page before, and most books are there before he would look for a sign.
  const waiting = setTimeout(() => void store.dispatch('ManagePopupStore/startLoader'), MAX_TEXT_WAIT_MS)
  const request = consumeOpenParameters(to)
  const linkedPosition = readLinkedPosition(to)
  const preparing = prepareReaderOpen(store, { ...request, ...linkedPosition })
  const { errors, collectionId } = await preparing.finally(() => clearTimeout(waiting))
  const isLeft = store.getters['ContextStore/appState'] !== RouteNames.PRESENT_PUBLICATION
  if (isLeft) void store.dispatch('ManagePopupStore/finishLoader')
  return { request, linkedPosition, errors, collectionId }
}
