import type { Router } from 'vue-router'

/** The router of the application, for store actions. Components use `useRouter` instead. */
export let router: Router

export function setAppRouter(created: Router): void {
  router = created
}
