import { firstScreen } from '@/core/firstScreen'

let active = false

/**
 * Whether a new guest is waiting for their first screen. Neither the device nor the server has records of this user, so
 * nothing has to be loaded for them.
 */
export const firstVisit = {
  isActive: (): boolean => active,
  begin(): void {
    active = true
    void firstScreen.promise.then(firstVisit.end)
  },
  /** Also called when the user signs in before the first screen, because an account can have records. */
  end(): void {
    active = false
  },
}
