import { useRouter, type RouteLocationRaw } from 'vue-router'
import { escapeText } from '@/core/SafeMarkup'
import { useAppStore } from '@/core/store'

/** Leads on from a popup that has just closed; a page that cannot be reached says so. */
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
