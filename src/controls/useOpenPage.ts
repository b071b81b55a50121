import { useRouter } from 'vue-router'
import type { RouteName } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'

/** Goes to a page, or to its top; the blog is an application of its own and opens the reader's address. */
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
