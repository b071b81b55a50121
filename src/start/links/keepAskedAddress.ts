import type { Router } from 'vue-router'

/** The router hears of no other address before its first page stands; somebody may ask for one earlier. */
export async function keepAskedAddress(router: Router): Promise<void> {
  let asked = ''
  const note = (): void => void (asked = location.hash.slice(1))
  window.addEventListener('hashchange', note)
  try {
    await router.isReady()
  } finally {
    window.removeEventListener('hashchange', note)
  }
  if (asked) void router.push(asked)
}
