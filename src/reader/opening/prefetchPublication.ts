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

/** The id of the publication whose files `prefetchPublicationOfRoute` has requested, until the reader opens it. */
let prefetchedId = ''
let stopWaitingForCatalogue = (): void => undefined

function prefetchFiles(store: AppStore, { id, isContentDownloaded }: Publication): void {
  const isOnline = store.getters['ContextStore/isOnline']
  // These calls are made in this order, but the second one does not wait for the first one.
  Promise.all([
    // The publication may have been published again since it was last open, so the old list of its files is discarded.
    isOnline && AssetsManager.destroyPublicationAssetState(id),
    // If the publication is not on the device, its files are requested from the server without checking the device
    // first.
    AssetsManager.prefetchFirstFiles(id, isOnline && !isContentDownloaded),
  ]).catch(() => {
    // The reader will request the same files, and will show the error if that fails, too.
  })
}

/** Loads the cover, which is above the text. Otherwise it would be requested after everything else on the page. */
async function prefetchCover(publication: PublicationRecord): Promise<void> {
  const { id, type, cover, assetsSource = AssetSources.REMOTE } = publication
  if (type !== PublicationTypes.BOOK || assetsSource !== AssetSources.REMOTE) return
  const path = await AssetsManager.buildBookCoverPath(id, cover, CoverSizes.XLARGE, assetsSource)
  if (path) new Image().src = path
}

function prefetchPublication(store: AppStore, publication: PublicationRecord): void {
  // The reader does not show collections.
  if (publication.type === PublicationTypes.COLLECTION) return
  prefetchFiles(store, publication)
  void prefetchCover(publication)
  // The reader needs the reading position, which is in the user's documents.
  if (!firstVisit.isActive()) agentService.loadNow()
  prefetchedId = publication.id
}

/** Requests the first files of a publication when the user has clicked it, before the reader has loaded. */
export function prefetchPublicationOfRoute(
  store: AppStore,
  { params }: Pick<RouteLocationNormalized, 'params'>,
): void {
  const slug = [params.slug].flat()[0] ?? ''
  const findPublication = () => store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](slug)
  stopWaitingForCatalogue()
  prefetchedId = ''
  const publication = findPublication()
  if (publication) {
    prefetchPublication(store, publication)
    return
  }
  // If a link starts the application, the catalogue is still loading. The files are requested when it has arrived. That
  // still saves time, because the reader would only request them after its code has loaded.
  stopWaitingForCatalogue = watch(
    findPublication,
    (found) => {
      if (!found) return
      stopWaitingForCatalogue()
      // `appState` is empty until the first page has opened.
      const page = store.getters['ContextStore/appState'] || RouteNames.PRESENT_PUBLICATION
      if (page === RouteNames.PRESENT_PUBLICATION) prefetchPublication(store, found)
    },
    { flush: 'sync' },
  )
}

/** Requests the first files, unless `prefetchPublicationOfRoute` has done so for this opening. */
export function ensureFilesPrefetched(store: AppStore, publication: Publication): void {
  if (publication.id === prefetchedId) prefetchedId = ''
  else prefetchFiles(store, publication)
}
