import type { RouteLocationNormalized } from 'vue-router'
import type { ReadStore } from '@/core/store'

const roleGetters = { admin: 'UserStore/isUserAdmin', editor: 'UserStore/isUserEditor' } as const

/** Whether the user has the role that the page requires, according to the profile that was loaded last. */
export const hasRequiredRole = (
  { getters }: ReadStore,
  { meta: { role } }: Pick<RouteLocationNormalized, 'meta'>,
): boolean => !role || (getters['UserStore/isLoggedIn'] && getters[roleGetters[role]])
