import { watch } from 'vue'
import { useRoute } from 'vue-router'

/** A full-screen popup hides the page: who goes back must see where he is. */
export function closeWithPage(close: () => void): void {
  const route = useRoute()
  watch(() => route.fullPath, close)
}
