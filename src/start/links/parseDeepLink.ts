/**
 * Converts a link with the application's own scheme, such as "lanternbook://library/?q=fox", to the URL of the page.
 * Returns undefined for a link without a page and parameters.
 *
 * @param currentUrl the URL of the application. The result differs from it only after the file name
 */
export function parseDeepLink(link: string, currentUrl: string): string | undefined {
  const parametersStart = link.includes('?') ? link.indexOf('?') : link.length
  const parameters = link.slice(parametersStart)
  const [, route = ''] = link.slice(0, parametersStart).split(/:\/\/(.*)/s)
  return route || parameters ? `${currentUrl.replace(/[?#].*/s, '')}#/${route}${parameters}` : undefined
}
