import type { RouteLocationRaw } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'

interface VisitedRoute {
  name?: unknown
  params?: Record<string, string | string[]>
}

/** Where the reader's back control leads: to the page before, else to the list in which the publication stands. */
export function getReturnRoute(
  { name, ...visited }: VisitedRoute,
  isCompilationOpen: boolean,
  language?: string,
): RouteLocationRaw {
  if (name === RouteNames.DEVELOP_LIBRARY_SET) return { name: RouteNames.LIBRARY_SET }
  if (typeof name === 'string' && name) return { ...visited, name }
  if (isCompilationOpen) return { name: RouteNames.MANAGE_COMPILATION }
  return language
    ? { name: RouteNames.MANAGE_PUBLICATION_LANGUAGE, params: { pathMatch: language } }
    : { name: RouteNames.MANAGE_PUBLICATION }
}
