/**
 * Whether a response contains the requested file of this build. While a new build is being copied to the server, some
 * servers send index.html instead of a file that is still missing, and index.html can still be that of the old build.
 */
async function isBuildFile(url: string, response: Response, buildUrls: readonly string[]): Promise<boolean> {
  if (!response.headers.get('Content-Type')?.startsWith('text/html')) return true
  if (!new URL(url).pathname.endsWith('.html')) return false
  const page = await response.clone().text()
  // Servers can add scripts of their own, or a query to the URLs.
  const scripts = [...page.matchAll(/<script type="module"[^>]* src="\.\/([^"?]+)/g)].map(
    ([, url = '']) => url,
  )
  return !scripts.length || scripts.some((url) => buildUrls.includes(url))
}

/**
 * Returns a plugin for Workbox that lets it store only the files of this build. With a wrong file, the application would
 * no longer start. If the server does not have the right file yet, the service worker is not installed, and the browser
 * tries again later.
 */
export const createBuildFilePlugin = (buildUrls: readonly string[]) => ({
  async fetchDidSucceed({ request: { url }, response }: { request: Request; response: Response }) {
    if (await isBuildFile(url, response, buildUrls)) return response
    // The browser may have cached the wrong file, for up to a year.
    const newResponse = await fetch(url, { cache: 'reload' })
    if (await isBuildFile(url, newResponse, buildUrls)) return newResponse
    throw new Error(`The server does not have this file of the build: ${url}`)
  },
  /** Makes Workbox load the file again if an older version of the application has stored a wrong one. */
  async cachedResponseWillBeUsed(found: { request: Request; cachedResponse?: Response }) {
    const { request, cachedResponse } = found
    if (!cachedResponse) return undefined
    return (await isBuildFile(request.url, cachedResponse, buildUrls)) ? cachedResponse : undefined
  },
})
