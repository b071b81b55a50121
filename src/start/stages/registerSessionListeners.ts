import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { sessionListeners } from '@/session/sessionListeners'

/** The session lies below a room that it needs. */
export function registerSessionListeners(): void {
  sessionListeners.onUserSet = (id) => LibraryStoreService.setUserId(id)
}
