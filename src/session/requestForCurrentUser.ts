import type { ReadStore } from '@/core/store'

const whoIsHere = ({ getters }: ReadStore): string =>
  getters['UserStore/isAuthenticated'] ? getters['UserStore/getUserId'] : ''

/** What comes for a user who has left meanwhile is not the next one's: nothing then. */
export async function requestForCurrentUser<T>(
  store: ReadStore,
  load: () => Promise<T>,
): Promise<T | undefined> {
  const user = whoIsHere(store)
  const loaded = await load()
  return whoIsHere(store) === user ? loaded : undefined
}
