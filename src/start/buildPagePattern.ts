/**
 * Returns a regular expression for the first part of every page's URL, such as "library|category|...". It does not
 * match the URLs of publications, which start with any slug.
 *
 * `routesSource` is the text of `routes.ts`, because Node.js cannot load the components that this file imports.
 */
export function buildPagePattern(routesSource: string): string {
  const firstParts = Array.from(
    routesSource.matchAll(/path: '\/(?<name>[\w-]+)(?<parameter>:?)/g),
    ({ groups: { name, parameter } = {} }) => (parameter ? `${name}.*` : name),
  )
  return [...new Set(firstParts)].join('|')
}
