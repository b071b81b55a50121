import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { sessionListeners } from '@/session/sessionListeners'

/** Tells the catalogue when the user changes. The session cannot import the catalogue, which is in a later layer. */
export function registerSessionListeners(): void {
  sessionListeners.onUserSet = (id) => LibraryStoreService.setUserId(id)
}
