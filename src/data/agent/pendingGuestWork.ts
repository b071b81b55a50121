import { LocalStorageJson } from '@/core/storage/LocalStorageJson'

const KEY = '_pouch_guest_work'

interface PendingGuestWork {
  owner: string
  /** Whether to include the work of the last guest on this device, not only what the owner did as a guest. */
  withGuest: boolean
}

/**
 * The account that gets the work of guests on this device. It is stored until that work has been merged. If the page
 * is closed before that, the next start continues.
 */
export const pendingGuestWork = {
  save: (pending: PendingGuestWork): void => LocalStorageJson.set(KEY, pending),
  load(owner: string | null): PendingGuestWork | undefined {
    const pending = LocalStorageJson.get<PendingGuestWork>(KEY)
    return pending?.owner === owner ? pending : undefined
  },
  clear: (): void => localStorage.removeItem(KEY),
}
