import type { RouteLocationNormalized } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import type { AppStore } from '@/core/store'
import { agentService } from '@/data/agent/agentService'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

type Publication = Pick<PublicationRecord, 'id' | 'isContentDownloaded'>

/** Of the publication whose files are on their way for the next opening. */
let askedId = ''

function ask(store: AppStore, { id, isContentDownloaded }: Publication): void {
  const isOnline = store.getters['ContextStore/isOnline']
  Promise.all([
    // It may have been published anew since it was last open: places in its old text are wrong in the new one.
    isOnline && AssetsManager.destroyPublicationAssetState(id),
    // The server need not wait until the device was searched in vain.
    AssetsManager.readAhead(id, isOnline && !isContentDownloaded),
  ]).catch(() => {
    // It fails again where the files are read, and is told there.
  })
}

/** At the press on a cover: the first files come while the way to the page is cleared. */
export function askForFilesAhead(store: AppStore, { params }: Pick<RouteLocationNormalized, 'params'>): void {
  const slug = [params.slug].flat()[0] ?? ''
  const publication = store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](slug)
  if (publication) {
    ask(store, publication)
    // The reader's place is among his documents.
    agentService.hurry()
  }
  askedId = publication?.id ?? ''
}

/** Once for each opening. */
export function askForFiles(store: AppStore, publication: Publication): void {
  if (publication.id === askedId) askedId = ''
  else ask(store, publication)
}
