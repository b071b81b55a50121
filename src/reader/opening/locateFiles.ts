import type { RouteLocationNormalized } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import type { AppStore } from '@/core/store'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

type Publication = Pick<PublicationRecord, 'id' | 'isContentDownloaded'>

let ahead: { id: string; files: Promise<void> } | undefined

async function locate(store: AppStore, { id, isContentDownloaded }: Publication): Promise<void> {
  const isOnline = store.getters['ContextStore/isOnline']
  // It may have been published anew since it was last open: places in its old text are wrong in the new one.
  if (isOnline) {
    // What fails here fails again where the files are read, and is told there.
    await AssetsManager.destroyPublicationAssetState(id).catch(() => undefined)
  }
  // The server need not wait until the device was searched in vain.
  const files = AssetsManager.initBookAssets(id, isOnline && !isContentDownloaded)
  files.then(() => AssetsManager.beginReading(id)).catch(() => undefined)
}

/** From the press on a cover on, so that the first files come while the way to the page is cleared. */
export function locateFilesAhead(store: AppStore, { params }: RouteLocationNormalized): void {
  const slug = [params.slug].flat()[0] ?? ''
  const publication = store.getters['LibraryStore/getPublicationBySlugWithFallbackById'](slug)
  ahead = publication ? { id: publication.id, files: locate(store, publication) } : undefined
}

/** Everything else that the reader reads waits for the file map; it is looked for once in each opening. */
export async function locateFiles(store: AppStore, publication?: Publication | null): Promise<void> {
  const begun = ahead
  ahead = undefined
  if (publication) await (begun?.id === publication.id ? begun.files : locate(store, publication))
}
