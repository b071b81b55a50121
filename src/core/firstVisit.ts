import { firstScreen } from '@/core/firstScreen'

let isNow = false

/** Of a guest whom neither this device nor the server has seen before: until his first screen stands, he has no records. */
export const firstVisit = {
  isNow: (): boolean => isNow,
  begin(): void {
    isNow = true
    void firstScreen.promise.then(firstVisit.end)
  },
  /** Also for whoever signs in before that. */
  end(): void {
    isNow = false
  },
}
