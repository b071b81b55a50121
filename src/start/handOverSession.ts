import { AssetsManager } from '@/assets/AssetsManager'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { PublicationsLoaderRemoteService } from '@/library/loading/PublicationsLoaderRemoteService'
import { publicationFiles } from '@/library/publicationFiles'
import { sessionFollowers } from '@/session/sessionFollowers'

/** Session and library lie below rooms that they need. */
export function handOverSession(): void {
  Object.assign(publicationFiles, AssetsManager)
  sessionFollowers.setUserId = (id) => LibraryStoreService.setUserId(id)
  sessionFollowers.setRunId = (runId) => AssetsManager.setRunId(runId)
  sessionFollowers.clearCacheData = () => PublicationsLoaderRemoteService.clearCacheData()
}
