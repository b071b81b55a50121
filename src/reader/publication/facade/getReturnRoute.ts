import type { RouteLocationRaw } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'

interface VisitedRoute {
  name?: unknown
  params?: Record<string, string | string[]>
}

/**
 * Returns the route for the reader's back button: the previous page or, if there is none, the list that contains the
 * publication.
 */
export function getReturnRoute(
  { name, ...details }: VisitedRoute,
  isCompilationOpen: boolean,
  language?: string,
): RouteLocationRaw {
  // If the user has opened the book in the editor of a library set, the button leads to the list of sets.
  if (name === RouteNames.DEVELOP_LIBRARY_SET) return { name: RouteNames.LIBRARY_SET }
  if (typeof name === 'string' && name) return { ...details, name }
  if (isCompilationOpen) return { name: RouteNames.MANAGE_COMPILATION }
  return language
    ? { name: RouteNames.MANAGE_PUBLICATION_LANGUAGE, params: { pathMatch: language } }
    : { name: RouteNames.MANAGE_PUBLICATION }
}
