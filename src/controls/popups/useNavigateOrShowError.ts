import { useRouter, type RouteLocationRaw } from 'vue-router'
import { escapeText } from '@/core/SafeMarkup'
import { useAppStore } from '@/core/store'

/**
 * Returns a function that opens a route, and shows a toaster if that fails. For the two popups that appear if a book
 * can't be opened. They close before they navigate, and so can't show the error themselves.
 */
export function useNavigateOrShowError(): (route: RouteLocationRaw) => Promise<void> {
  const router = useRouter()
  const store = useAppStore()
  return async (route) => {
    try {
      await router.push(route)
    } catch (error) {
      const text = `BookNotDownloadedPopup: error occurred - ${escapeText(String(error))}`
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    }
  }
}
