import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { sessionFollowers } from '@/session/sessionFollowers'

/** The session lies below a room that it needs. */
export function handOverSession(): void {
  sessionFollowers.setUserId = (id) => LibraryStoreService.setUserId(id)
}
