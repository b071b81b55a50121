import type { Router } from 'vue-router'

/** The application's router, for store actions; components use `useRouter`. */
export let router: Router

export function setAppRouter(created: Router): void {
  router = created
}
