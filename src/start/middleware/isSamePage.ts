import { isEqual } from 'es-toolkit'
import type { RouteLocationNormalized } from 'vue-router'

type Page = Pick<RouteLocationNormalized, 'name' | 'params'>

/** Whether two routes show the same page. Their query and hash can differ. */
export const isSamePage = (one: Page, other: Page): boolean =>
  one.name === other.name && isEqual(one.params, other.params)
