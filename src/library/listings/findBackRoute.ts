import type { RouteLocationRaw } from 'vue-router'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'

export type PreviousRoute = { name?: unknown } | null | undefined

/** The page from which one came; after a reload the one that was kept. */
export function findBackRoute(visited: PreviousRoute): RouteLocationRaw | undefined {
  const kept = SessionStorageJson.get('previousRoute') as PreviousRoute
  const way = [visited, kept].find((candidate) => candidate?.name)
  return way ? (way as RouteLocationRaw) : undefined
}

export const savePreviousRoute = (way: PreviousRoute): void => SessionStorageJson.set('previousRoute', way)
