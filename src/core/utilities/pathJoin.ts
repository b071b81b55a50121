/** Joins paths with single slashes. The result has no slash at the start or end. */
export const pathJoin = (paths: string[]): string =>
  paths
    .flatMap((path) => path.split('/'))
    .filter(Boolean)
    .join('/')
