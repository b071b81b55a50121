import { useRouter } from 'vue-router'
import type { RouteName } from '@/core/constants/navigation/RouteNames'
import { useAppStore } from '@/core/store'

/** Goes to a page; the blog is an application of its own and opens the reader's address. */
export function useOpenPage(): (name: RouteName, path?: string) => Promise<unknown> {
  const { getters, dispatch } = useAppStore()
  const router = useRouter()
  return (name, path = name) =>
    getters['ContextStore/isBlogApp']
      ? dispatch('ContextStore/openUrl', { url: `${getters['ContextStore/getClientReaderUrl']}${path}` })
      : router.push({ name })
}
