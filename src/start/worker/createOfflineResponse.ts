/** Without a network pages open as a server would open them: they live behind the hash of the one host page. */
export async function createOfflineResponse(
  address: string,
  /** Where the application lies, "/" at the end. */
  scope: string,
  hostPage: () => Promise<Response | undefined>,
): Promise<Response> {
  const { pathname, search } = new URL(address)
  const path = pathname.slice(new URL(scope).pathname.length)
  if (!path || path === 'index.html') return (await hostPage()) ?? Response.error()
  // Made anew: a kept answer that was a redirect may not open a page.
  return Response.redirect(`${scope}#/${path}${search}`)
}
