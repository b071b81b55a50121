import type { RouteLocationNormalized } from 'vue-router'

/** Returns the key of the page component for a route. If it changes, the component is created again. */
export const getPageKey = ({
  name,
  params,
  meta,
}: Pick<RouteLocationNormalized, 'name' | 'params' | 'meta'>): string =>
  JSON.stringify([name, meta.handlesParams || params, meta.pageDataVersion])
