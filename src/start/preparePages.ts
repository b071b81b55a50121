import { isEqual } from 'es-toolkit'
import type { RouteLocationNormalized, Router } from 'vue-router'
import type { RunningStore } from '@/core/store'

type Page = Pick<RouteLocationNormalized, 'name' | 'params'>

/** Another query or hash part shows the same page. */
export const isSamePage = (one: Page, other: Page): boolean =>
  one.name === other.name && isEqual(one.params, other.params)

export const getPageKey = ({ name, params }: Page): string => JSON.stringify([name, params])

/** Reads a page's data before the page appears. */
export function preparePages(router: Router, store: RunningStore): void {
  let running: Promise<unknown> = Promise.resolve()
  let newest: RouteLocationNormalized

  router.beforeResolve(async (to, from) => {
    newest = to
    if (isSamePage(to, from)) {
      to.meta.pageData = from.meta.pageData
      return true
    }
    // Two steps at a time would fill the same store modules.
    await running.catch(() => undefined)
    if (to !== newest) return false
    const step = await to.meta.loadDataStep?.()
    if (!step) return true
    const reading = step(store, to)
    running = reading
    to.meta.pageData = await reading
    return true
  })
}
