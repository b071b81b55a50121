import type { RouteLocationNormalized } from 'vue-router'

/** Two addresses with the same one show the same page. */
export const getPageKey = ({
  name,
  params,
  meta,
}: Pick<RouteLocationNormalized, 'name' | 'params' | 'meta'>): string =>
  JSON.stringify([name, meta.handlesParams || params, meta.pageDataVersion])
