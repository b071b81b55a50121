import type { RouteLocationNormalized } from 'vue-router'

/**
 * Returns the key of the page component for a route. If it changes, the component is created again. The route
 * parameters are not part of the key if the page handles their changes itself.
 */
export const getPageKey = ({
  name,
  params,
  meta,
}: Pick<RouteLocationNormalized, 'name' | 'params' | 'meta'>): string =>
  JSON.stringify([name, meta.handlesParams || params, meta.pageDataVersion])
