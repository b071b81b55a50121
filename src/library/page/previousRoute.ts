import type { RouteLocationRaw } from 'vue-router'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'

export type PreviousRoute = { name?: unknown } | null | undefined

/**
 * Saves the route to which the back buttons lead after a reload: those of the library's pages, which call
 * `findBackRoute`, and that of the reader.
 *
 * Most pages pass `getPreviousNotBookRoute` when the user leaves them. It is then the route of that page itself.
 */
export const savePreviousRoute = (route: PreviousRoute | RouteLocationRaw): void =>
  SessionStorageJson.set('previousRoute', route)

/** Returns the route that the back button opens: the previous page or, after a reload, the saved route. */
export function findBackRoute(previousRoute: PreviousRoute): RouteLocationRaw | undefined {
  const savedRoute = SessionStorageJson.get('previousRoute') as PreviousRoute
  return [previousRoute, savedRoute].find((route) => route?.name) as RouteLocationRaw | undefined
}
