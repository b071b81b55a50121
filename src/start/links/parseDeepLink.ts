/** The page that a link of the application's own scheme opens, such as "lanternbook://library/?q=fox". */
export function parseDeepLink(link: string, hostPage: string): string | undefined {
  const parametersStart = link.includes('?') ? link.indexOf('?') : link.length
  const parameters = link.slice(parametersStart)
  const [, route = ''] = link.slice(0, parametersStart).split(/:\/\/(.*)/s)
  return route || parameters ? `${hostPage.replace(/[?#].*/s, '')}#/${route}${parameters}` : undefined
}
