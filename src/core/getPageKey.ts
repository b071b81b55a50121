import type { RouteLocationNormalized } from 'vue-router'

/** Returns a key that is the same for all routes that the same page component can show. */
export const getPageKey = ({
  name,
  params,
  meta,
}: Pick<RouteLocationNormalized, 'name' | 'params' | 'meta'>): string =>
  JSON.stringify([name, meta.handlesParams || params, meta.pageDataVersion])
