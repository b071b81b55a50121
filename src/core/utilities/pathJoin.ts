/** The pieces of all paths, joined without a slash at either end. */
export const pathJoin = (paths: string[]): string =>
  paths
    .flatMap((path) => path.split('/'))
    .filter(Boolean)
    .join('/')
