import type { RouteLocationRaw } from 'vue-router'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'

export type Way = { name?: unknown } | null | undefined

/** The page from which one came; after a reload the one that was kept. */
export function findWayBack(visited: Way): RouteLocationRaw | undefined {
  const kept = SessionStorageJson.get('previousRoute') as Way
  const way = [visited, kept].find((candidate) => candidate?.name)
  return way ? (way as RouteLocationRaw) : undefined
}

export const keepWayBack = (way: Way): void => SessionStorageJson.set('previousRoute', way)
