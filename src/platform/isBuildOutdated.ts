/** In ms. */
const PATIENCE = 3000

/**
 * Whether the server has another build by now than the page has come from. Files of this one may be gone then, though
 * the network is there, and only a new page load finds the others.
 */
export async function isBuildOutdated(page: Document = document): Promise<boolean> {
  const script = page.querySelector('script[type="module"][src]')?.getAttribute('src')
  if (!script) return false
  try {
    const answer = await fetch(location.pathname, {
      cache: 'no-store',
      signal: AbortSignal.timeout(PATIENCE),
    })
    return answer.ok && !(await answer.text()).includes(script)
  } catch {
    return false
  }
}
