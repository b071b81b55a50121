interface KeptPages {
  /** Where the application lies, "/" at the end. */
  scope: string
  hostPage: () => Promise<Response | undefined>
  isKept: (address: string) => Promise<boolean>
}

/** What a page address shows without a network: pages live behind the hash of the one host page. */
export async function answerOffline(
  address: string,
  { scope, hostPage, isKept }: KeptPages,
): Promise<Response> {
  const url = new URL(address)
  const path = url.pathname.slice(new URL(scope).pathname.length)
  if (!path || path === 'index.html') return (await hostPage()) ?? Response.error()
  const page = (await isKept(address)) ? `${path}${url.search}` : 'offline-fallback/'
  // Made anew: a kept answer that was a redirect may not open a page.
  return Response.redirect(`${scope}#/${page}`)
}
