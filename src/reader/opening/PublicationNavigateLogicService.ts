import type { Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/readerStore'
import { keepPositionOnRotate } from '@/reader/opening/keepPositionOnRotate'
import { navigateToReader, type ReaderRequest } from '@/reader/opening/readerNavigation'

/**
 * A request to open a publication, or to move to another position in the open one. Without an id or slug, it is for the
 * open publication.
 *
 * The text of the open publication moves when the open parameters change. But if it was already opened at the requested
 * position, they stay the same, even if the user has scrolled away since. There are two ways to move there anyway: the
 * field `openSamePara`, which ignores the other fields, and the function `returnToParagraph`, which applies them.
 */
export interface PublicationRequest extends ReaderRequest {
  /** Loads the text of the open publication again. In the reader, all other fields are then ignored. */
  reopen?: boolean
  /**
   * Always moves to `paragraphId`. In the reader, all other fields are then ignored: `openOffset`, for example, keeps
   * its old value.
   */
  openSamePara?: boolean
}

const logger = getLogger('PublicationNavigateLogicService')

/**
 * Changes the open parameters, so that the text moves to another position. The play button and the text selection are
 * disabled until the text is stable there.
 */
async function moveToPosition(store: AppStore, request: PublicationRequest): Promise<void> {
  store.commit('PublicationStore/setIsFABDisabled', true)
  store.commit('PublicationStore/setIsShownTextSelection', false)
  store.commit('OpenParameterStore/changeIsOpenFromLink', false)
  await store.dispatch('OpenParameterStore/buildOpenParameters', request)
}

/** Returns whether a request with this id or slug is for the open publication. */
function isOpenPublication(store: AppStore, identifier: string | undefined): boolean {
  if (!identifier) return true
  // A preview shows only a part of the book. A request with an id or slug opens the whole book in the reader.
  if (store.getters['OpenParameterStore/isPreviewMode']) return false
  const openIdentifiers = [
    store.getters['OpenParameterStore/getPublicationId'],
    store.getters['OpenParameterStore/getSlug'],
  ]
  return openIdentifiers.includes(identifier)
}

/** Adds the slug for the URL, if the request contains only the id. */
function addSlug(store: AppStore, request: PublicationRequest): PublicationRequest {
  if (request.slug || !request.publicationId) return request
  const record = store.getters['LibraryStore/getPublicationById'](request.publicationId)
  return { ...request, slug: record?.slug || record?.id || request.publicationId }
}

async function openOrMoveToPosition(
  store: AppStore,
  router: Router,
  request: PublicationRequest,
): Promise<void> {
  const appState = store.getters['ContextStore/appState']
  if (!Object.keys(request).length) {
    logger.error(`Try open publication with empty open parameters in appState: ${appState}`)
    return
  }
  const identifier = request.slug || request.publicationId
  // A request without an id or slug moves inside the open publication, so a preview stays a preview.
  const previewMode =
    request.previewMode || (!identifier && store.getters['OpenParameterStore/isPreviewMode'])
  // A preview also shows the text, but on a different page than the reader.
  const isTextShown = appState === RouteNames.PRESENT_PUBLICATION || previewMode
  if (isTextShown && request.reopen) {
    store.commit('OpenParameterStore/requestReload')
    return
  }
  if (isTextShown && request.openSamePara && request.paragraphId) {
    store.commit('OpenParameterStore/changeParaId', request.paragraphId)
    store.commit('OpenParameterStore/requestPlace')
    return
  }
  if (isTextShown && isOpenPublication(store, identifier)) {
    await moveToPosition(store, previewMode ? { ...request, previewMode } : request)
    return
  }
  if (!identifier) {
    logger.error(
      `Try to open the publication without publication id or slug by open parameters: ${JSON.stringify(request)} in app state: ${appState}`,
    )
    return
  }
  await navigateToReader(router, addSlug(store, request))
}

async function openPublication(store: AppStore, router: Router, request: PublicationRequest): Promise<void> {
  try {
    await openOrMoveToPosition(store, router, request)
  } catch (error) {
    const appState = store.getters['ContextStore/appState']
    logger.error(
      `Get error on try to open publication with open parameters: ${JSON.stringify(request)} in app state: ${appState}, error: ${error}`,
    )
  }
}

/** Always moves to the paragraph, like `openSamePara`, but also applies the other parameters of the request. */
async function returnToParagraph(
  store: AppStore,
  router: Router,
  request: PublicationRequest,
): Promise<void> {
  const isSameParagraph = store.getters['OpenParameterStore/getParaId'] === request.paragraphId
  await openPublication(store, router, request)
  // The open parameters may not have changed. The text then only moves with this request.
  if (isSameParagraph) store.commit('OpenParameterStore/requestPlace')
}

/** Opens a publication, or moves to another position in the open one. */
export const PublicationNavigateLogicService = {
  openPublication,
  returnToParagraph,
  // Despite their names, the next two functions only move the text. They do not load the publication again.
  /** After the progress of a book was reset, `ResetProgressPopup` calls this with the first paragraph. */
  reopenOnResetProgress: returnToParagraph,
  reopenOnRotateKeepScrubberInViewport: keepPositionOnRotate,

  /** Moves to the first paragraph of the preview. */
  async openToStartParagraphRange(store: AppStore, router: Router): Promise<void> {
    const range = store.getters['OpenParameterStore/getParagraphRange']
    const paragraphId = range?.start || store.getters['OpenParameterStore/getParaId']
    await returnToParagraph(store, router, { paragraphId, previewMode: true })
  },
}
