import type { RouteLocationRaw } from 'vue-router'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'

export type PreviousRoute = { name?: unknown } | null | undefined

/**
 * Returns the route that the back button opens: the previous page or, after a reload, the route that
 * `savePreviousRoute` has saved.
 */
export function findBackRoute(previousRoute: PreviousRoute): RouteLocationRaw | undefined {
  const savedRoute = SessionStorageJson.get('previousRoute') as PreviousRoute
  const backRoute = [previousRoute, savedRoute].find((route) => route?.name)
  return backRoute ? (backRoute as RouteLocationRaw) : undefined
}

export const savePreviousRoute = (route: PreviousRoute): void =>
  SessionStorageJson.set('previousRoute', route)
