import type { RouteLocationNormalized } from 'vue-router'
import type { ReadStore } from '@/core/store'

const roles = { admin: 'UserStore/isUserAdmin', editor: 'UserStore/isUserEditor' } as const

/** Whether the user may see a page, by what is known of him. */
export const hasRequiredRole = (
  { getters }: ReadStore,
  { meta: { role } }: Pick<RouteLocationNormalized, 'meta'>,
): boolean => !role || (getters['UserStore/isLoggedIn'] && getters[roles[role]])
