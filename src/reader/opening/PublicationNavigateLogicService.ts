import type { Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { keepPositionOnRotate } from '@/reader/opening/keepPositionOnRotate'
import { navigateToReader, type ReaderRequest } from '@/reader/opening/readerNavigation'

export interface PublicationRequest extends ReaderRequest {
  /** Load the shown publication anew. */
  reopen?: boolean
  /** Go to the paragraph even when it is the open one already. */
  openSamePara?: boolean
}

const logger = getLogger('PublicationNavigateLogicService')

async function rebuildInPlace(store: AppStore, request: PublicationRequest): Promise<void> {
  store.commit('PublicationStore/setIsFABDisabled', true)
  store.commit('PublicationStore/setIsShownTextSelection', false)
  store.commit('OpenParameterStore/changeIsOpenFromLink', false)
  await store.dispatch('OpenParameterStore/buildOpenParameters', request)
}

function isOther(store: AppStore, identifier: string | undefined): boolean {
  if (!identifier) return false
  const shown = [
    store.getters['OpenParameterStore/getPublicationId'],
    store.getters['OpenParameterStore/getSlug'],
  ]
  return store.getters['OpenParameterStore/isPreviewMode'] || !shown.includes(identifier)
}

function withSlug(store: AppStore, request: PublicationRequest): PublicationRequest {
  if (request.slug || !request.publicationId) return request
  const record = store.getters['LibraryStore/getPublicationById'](request.publicationId)
  return { ...request, slug: record?.slug || record?.id || request.publicationId }
}

async function show(store: AppStore, router: Router, request: PublicationRequest): Promise<void> {
  const appState = store.getters['ContextStore/appState']
  if (!Object.keys(request).length) {
    logger.error(`Try open publication with empty open parameters in appState: ${appState}`)
    return
  }
  const identifier = request.slug || request.publicationId
  // Other places of an excerpt are excerpts too.
  const previewMode =
    request.previewMode || (!identifier && store.getters['OpenParameterStore/isPreviewMode'])
  const isReaderShown = appState === RouteNames.PRESENT_PUBLICATION || previewMode
  if (isReaderShown && request.reopen) {
    store.commit('OpenParameterStore/requestReload')
  } else if (isReaderShown && request.openSamePara && request.paragraphId) {
    store.commit('OpenParameterStore/changeParaId', request.paragraphId)
    store.commit('OpenParameterStore/requestPlace')
  } else if (isReaderShown && !isOther(store, identifier)) {
    await rebuildInPlace(store, previewMode ? { ...request, previewMode } : request)
  } else if (identifier) {
    await navigateToReader(router, withSlug(store, request))
  } else {
    logger.error(
      `Try to open the publication without publication id or slug by open parameters: ${JSON.stringify(request)} in app state: ${appState}`,
    )
  }
}

async function openPublication(
  store: AppStore,
  router: Router,
  request: PublicationRequest = {},
): Promise<void> {
  try {
    await show(store, router, request)
  } catch (error) {
    const appState = store.getters['ContextStore/appState']
    logger.error(
      `Get error on try to open publication with open parameters: ${JSON.stringify(request)} in app state: ${appState}, error: ${error}`,
    )
  }
}

/** The reader comes back to the paragraph, though it may be the open one already. */
async function returnToParagraph(
  store: AppStore,
  router: Router,
  request: PublicationRequest,
): Promise<void> {
  const isOpen = store.getters['OpenParameterStore/getParaId'] === request.paragraphId
  await openPublication(store, router, request)
  if (isOpen) store.commit('OpenParameterStore/requestPlace')
}

/** Shows a publication, or a place in the one that is shown. */
export const PublicationNavigateLogicService = {
  openPublication,
  returnToParagraph,
  reopenOnRotateKeepScrubberInViewport: keepPositionOnRotate,

  /** As a preview, from the first paragraph of the shown range. */
  async openToStartParagraphRange(store: AppStore, router: Router): Promise<void> {
    const range = store.getters['OpenParameterStore/getParagraphRange']
    const paragraphId = range?.start || store.getters['OpenParameterStore/getParaId']
    await returnToParagraph(store, router, { paragraphId, previewMode: true })
  },

  reopenOnResetProgress: returnToParagraph,
}
