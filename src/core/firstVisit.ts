import { firstScreen } from '@/core/firstScreen'

let active = false

/** Of a guest whom neither this device nor the server has seen before: until his first screen stands, he has no records. */
export const firstVisit = {
  isActive: (): boolean => active,
  begin(): void {
    active = true
    void firstScreen.promise.then(firstVisit.end)
  },
  /** Also for whoever signs in before that. */
  end(): void {
    active = false
  },
}
