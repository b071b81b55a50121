import { LocalStorageJson } from '@/core/storage/LocalStorageJson'

const KEY = '_pouch_guest_work'

interface Claim {
  owner: string
  /** Also of the guest who was here, when he is not the account's own user. */
  withGuest: boolean
}

/** Who takes along what guests have made on this device; a page that closes half-way leaves it to the next start. */
export const pendingGuestWork = {
  save: (claim: Claim): void => LocalStorageJson.set(KEY, claim),
  load(owner: string | null): Claim | undefined {
    const claim = LocalStorageJson.get<Claim>(KEY)
    return claim?.owner === owner ? claim : undefined
  },
  clear: (): void => localStorage.removeItem(KEY),
}
