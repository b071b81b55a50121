import { isNavigationFailure, NavigationFailureType, type Router } from 'vue-router'

/**
 * Waits for the first page. If another navigation replaces the first one, for example to remove parameters from the
 * URL, waits for that one.
 */
async function whenFirstPageReady(router: Router): Promise<void> {
  try {
    await router.isReady()
  } catch (error) {
    const { aborted, cancelled } = NavigationFailureType
    if (!isNavigationFailure(error, aborted | cancelled)) throw error
    await whenFirstPageReady(router)
  }
}

/**
 * Resolves when the first page is ready. Until then, the router does not notice when the URL changes. So if the user
 * has opened another URL in the meantime, this opens it now.
 */
export async function whenRouterReady(router: Router): Promise<void> {
  let missedPath = ''
  const rememberPath = (): void => {
    missedPath = location.hash.slice(1)
  }
  window.addEventListener('hashchange', rememberPath)
  try {
    await whenFirstPageReady(router)
  } finally {
    window.removeEventListener('hashchange', rememberPath)
  }
  if (missedPath) void router.push(missedPath)
}
