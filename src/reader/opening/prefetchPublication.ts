import { watch } from 'vue'
import type { RouteLocationNormalized } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { AssetSources } from '@/core/constants/files/AssetSources'
import { CoverSizes } from '@/core/constants/files/CoverSizes'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { firstVisit } from '@/core/firstVisit'
import type { AppStore } from '@/core/store'
import { agentService } from '@/data/agent/agentService'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

type Publication = Pick<PublicationRecord, 'id' | 'isContentDownloaded'>

/** Of the publication whose files are on their way for the next opening. */
let askedId = ''
/** For the catalogue to name the book of a link. */
let stopWaiting = (): void => undefined

function ask(store: AppStore, { id, isContentDownloaded }: Publication): void {
  const isOnline = store.getters['ContextStore/isOnline']
  Promise.all([
    // It may have been published anew since it was last open: places in its old text are wrong in the new one.
    isOnline && AssetsManager.destroyPublicationAssetState(id),
    // The server need not wait until the device was searched in vain.
    AssetsManager.prefetchFirstFiles(id, isOnline && !isContentDownloaded),
  ]).catch(() => {
    // It fails again where the files are read, and is told there.
  })
}

/** It stands above the text, and would come after all that follows the text. */
async function fetchCover(publication: PublicationRecord): Promise<void> {
  const { id, type, cover, assetsSource = AssetSources.REMOTE } = publication
  if (type !== PublicationTypes.BOOK || assetsSource !== AssetSources.REMOTE) return
  const path = await AssetsManager.buildBookCoverPath(id, cover, CoverSizes.XLARGE, assetsSource)
  if (path) new Image().src = path
}

function beginOpening(store: AppStore, publication: PublicationRecord): void {
  // It is no text, but a list of them with a page of its own.
  if (publication.type === PublicationTypes.COLLECTION) return
  ask(store, publication)
  void fetchCover(publication)
  // The reader's place is among his documents.
  if (!firstVisit.isActive()) agentService.loadNow()
  askedId = publication.id
}

/** At the press on a cover, or on a link: the first files come while the way to the page is cleared. */
export function prefetchPublicationOfRoute(
  store: AppStore,
  { params }: Pick<RouteLocationNormalized, 'params'>,
): void {
  const slug = [params.slug].flat()[0] ?? ''
  const find = () => store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](slug)
  stopWaiting()
  askedId = ''
  const publication = find()
  if (publication) return beginOpening(store, publication)
  // Who begins with a link comes before the catalogue, which comes before the reader's code.
  stopWaiting = watch(
    find,
    (found) => {
      if (!found) return
      stopWaiting()
      // None is noted before the first page.
      const page = store.getters['ContextStore/appState'] || RouteNames.PRESENT_PUBLICATION
      if (page === RouteNames.PRESENT_PUBLICATION) beginOpening(store, found)
    },
    { flush: 'sync' },
  )
}

/** Once for each opening. */
export function ensureFilesPrefetched(store: AppStore, publication: Publication): void {
  if (publication.id === askedId) askedId = ''
  else ask(store, publication)
}
