import { useRouter } from 'vue-router'
import type { RouteName } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'

/**
 * Returns a function that opens a page, or scrolls to the top if the page is already open. In the blog, which is a
 * separate application, the function opens a URL that ends with `path`. By default, `path` is the name of the route.
 */
export function useOpenPage(): (name: RouteName, path?: string) => Promise<unknown> {
  const { getters, dispatch } = useAppStore()
  const router = useRouter()
  return async (name, path = name) => {
    if (getters['ContextStore/isBlogApp']) {
      const url = `${getters['ContextStore/getClientReaderUrl']}${path}`
      return dispatch('ContextStore/openUrl', { url })
    }
    if (router.currentRoute.value.name === name) return window.scrollTo({ top: 0, behavior: 'smooth' })
    return router.push({ name })
  }
}
