import type { ReadStore } from '@/core/store'

/** Returns "" if there is no session. */
const getSessionUserId = ({ getters }: ReadStore): string =>
  getters['UserStore/isAuthenticated'] ? getters['UserStore/getUserId'] : ''

/** Returns the response to a request, or undefined if the user has changed before it arrived. */
export async function requestForCurrentUser<T>(
  store: ReadStore,
  request: () => Promise<T>,
): Promise<T | undefined> {
  const userId = getSessionUserId(store)
  const response = await request()
  return getSessionUserId(store) === userId ? response : undefined
}
