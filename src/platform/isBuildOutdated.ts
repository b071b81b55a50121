const TIMEOUT_MS = 3000

/**
 * Whether the server has a newer build than the one that this page runs. Files of the old build can then be missing on
 * the server, and the page must be loaded again.
 */
export async function isBuildOutdated(page: Document = document): Promise<boolean> {
  const script = page.querySelector('script[type="module"][src]')?.getAttribute('src')
  if (!script) return false
  try {
    const response = await fetch(location.pathname, {
      cache: 'no-store',
      signal: AbortSignal.timeout(TIMEOUT_MS),
    })
    return response.ok && !(await response.text()).includes(script)
  } catch {
    return false
  }
}
