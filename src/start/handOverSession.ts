import { AssetsManager } from '@/assets/AssetsManager'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { PublicationsLoaderRemoteService } from '@/library/loading/PublicationsLoaderRemoteService'
import { sessionFollowers } from '@/session/sessionFollowers'

/** The session lies below the rooms that load for its user. */
export function handOverSession(): void {
  sessionFollowers.setUserId = (id) => LibraryStoreService.setUserId(id)
  sessionFollowers.setRunId = (runId) => AssetsManager.setRunId(runId)
  sessionFollowers.clearCacheData = () => PublicationsLoaderRemoteService.clearCacheData()
}
