import { isNavigationFailure, NavigationFailureType, type Router } from 'vue-router'

/** A link may lead on to another address before the first page stands: then that one counts. */
async function whenReady(router: Router): Promise<void> {
  try {
    await router.isReady()
  } catch (error) {
    const { aborted, cancelled } = NavigationFailureType
    if (!isNavigationFailure(error, aborted | cancelled)) throw error
    await whenReady(router)
  }
}

/** The router hears of no other address before its first page stands; somebody may ask for one earlier. */
export async function whenRouterReady(router: Router): Promise<void> {
  let asked = ''
  const note = (): void => void (asked = location.hash.slice(1))
  window.addEventListener('hashchange', note)
  try {
    await whenReady(router)
  } finally {
    window.removeEventListener('hashchange', note)
  }
  if (asked) void router.push(asked)
}
