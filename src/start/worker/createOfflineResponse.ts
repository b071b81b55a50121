/**
 * Returns index.html for the URL of the application. For the URL of a page, such as "/library/", it returns a redirect
 * to "/#/library/", as a web server would do.
 */
export async function createOfflineResponse(
  url: string,
  /** The URL of the application's folder, with "/" at the end. */
  scope: string,
  getIndexHtml: () => Promise<Response | undefined>,
): Promise<Response> {
  const { pathname, search } = new URL(url)
  const path = pathname.slice(new URL(scope).pathname.length)
  if (!path || path === 'index.html') return (await getIndexHtml()) ?? Response.error()
  return Response.redirect(`${scope}#/${path}${search}`)
}
